import { setTimeout as pause } from 'node:timers/promises';
import type { Browser, Page } from 'playwright';
import { backEndRequests } from '../../e2e/network-steps';
import { enterOwnRegister } from '../../e2e/register-steps';
import type {} from '../../src/app/dev/soak';
import type { Books, BookedSale } from './books';

export interface SoakedRegister {
  readonly id: number;
  readonly email: string;
  readonly name: string;
  readonly location: string;
  readonly locationId: number;
}

/** How many times faster than usual the app's timers run. This shortens the test. */
const SPEED_UP = 10;
const SETTLE_LIMIT_MS = 60_000;
const [MUG, COLA] = ['2014', '4001'];

/**
 * Turns on offline mode and speeds up the app's timers. Call this only after the sign-in, because the sign-in needs its
 * normal timeouts.
 */
function speedUpTimers(speedUp: number): void {
  localStorage.setItem('offlineMode', 'true');
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const begin = window[name].bind(window) as (work: () => void, ms: number) => number;
    Object.assign(window, { [name]: (work: () => void, ms = 0) => begin(work, ms / speedUp) });
  }
}

/**
 * Returns the products of a sale with their quantities. No two sales made on the same device have the same quantities,
 * so the test can recognise each sale in the back end.
 */
function quantitiesOf(sale: number): Readonly<Record<string, number>> {
  return { [MUG]: 1 + (sale % 15), [COLA]: 1 + Math.floor(sale / 15) };
}

/**
 * A simulated till for the soak test. It keeps making sales while its page is reloaded and its network fails at random
 * moments.
 */
export class SoakedTill {
  reloads = 0;
  cuts = 0;
  questions = 0;
  private sold = 0;
  private isCut = false;

  private constructor(
    private readonly page: Page,
    private readonly books: Books,
    readonly register: SoakedRegister,
    private readonly stock: Readonly<Record<string, number>>,
  ) {}

  static async open(
    browser: Browser,
    address: string,
    register: SoakedRegister,
    books: Books,
  ): Promise<SoakedTill> {
    const page = await browser.newPage();
    await page.addInitScript(() => localStorage.setItem('language', 'en'));
    await page.goto(address);
    await enterOwnRegister(page, register.email, register.name, register.location);
    const stock = {
      [MUG]: await books.stockOf(MUG, register.locationId),
      [COLA]: await books.stockOf(COLA, register.locationId),
    };
    const till = new SoakedTill(page, books, register, stock);
    await page.addInitScript(speedUpTimers, SPEED_UP);
    await page.goto(`${address}/dev/soak`);
    await till.untilOpen();
    return till;
  }

  async sell(count: number): Promise<void> {
    for (; this.sold < count; this.sold++) {
      while (!(await this.trySelling(quantitiesOf(this.sold)))) await pause(20);
    }
  }

  /** Waits until the back end has received all sales. */
  async settle(): Promise<void> {
    await this.setNetwork(true);
    await this.page.reload();
    await this.untilOpen();
    const deadline = Date.now() + SETTLE_LIMIT_MS;
    while (await this.page.evaluate(() => window.soak?.open())) {
      if (Date.now() > deadline) return;
      await pause(200);
    }
  }

  /**
   * Compares the back end's data with the sales that this device has made. Returns a description of each difference.
   */
  async compare(booked: readonly BookedSale[]): Promise<string[]> {
    const { charged, printed } = (await this.page.evaluate(() => window.soak?.ledger)) ?? {};
    const faults: string[] = [];
    const till = this.register.name;
    const open = await this.page.evaluate(() => window.soak?.open());
    if (open !== 0) faults.push(`${till}: ${open} sales have not reached the back end`);
    if (booked.length !== this.sold)
      faults.push(`${till}: ${this.sold} sales made, but ${booked.length} stored`);

    const taken: Record<string, number> = { [MUG]: 0, [COLA]: 0 };
    for (let sale = 0; sale < this.sold; sale++) {
      const quantities = quantitiesOf(sale);
      for (const [sku, quantity] of Object.entries(quantities)) taken[sku] = (taken[sku] ?? 0) + quantity;
      const own = booked.filter(({ VariantToInvoices: lines }) =>
        lines.every(({ sku, quantity }) => quantities[sku] === quantity),
      );
      const total = charged?.[JSON.stringify(quantities)]?.total;
      if (own.length !== 1 || own[0]?.totalTaxInclusive !== total)
        faults.push(`${till}: sale ${sale} for ${total} SAR is stored as ${JSON.stringify(own)}`);
    }
    const numbers = new Set(booked.map(({ displayInvoiceNumber }) => displayInvoiceNumber));
    for (const number of printed ?? [])
      if (!numbers.has(number)) faults.push(`${till}: no stored sale has the receipt number ${number}`);

    for (const [sku, quantity] of Object.entries(taken)) {
      const left = await this.books.stockOf(sku, this.register.locationId);
      if (left !== (this.stock[sku] ?? 0) - quantity)
        faults.push(`${till}: the stock of SKU ${sku} is ${left}, not ${this.stock[sku]} - ${quantity}`);
    }
    return faults;
  }

  close(): Promise<void> {
    return this.page.context().close();
  }

  private async trySelling(quantities: Readonly<Record<string, number>>): Promise<boolean> {
    if (Math.random() < (this.isCut ? 0.3 : 0.1)) await this.setNetwork(this.isCut);
    await this.answerForTerminal();
    const selling = this.page.evaluate((wanted) => window.soak?.sell(wanted), quantities);
    if (Math.random() < 0.1) {
      selling.catch(() => undefined);
      await pause(Math.random() * 300);
      this.reloads++;
      await this.page.reload();
      await this.untilOpen();
      return false;
    }
    if (await selling) return true;
    if (Math.random() < 0.2) await this.page.evaluate(() => window.soak?.stopWaiting());
    return false;
  }

  /**
   * Plays the cashier after an interrupted card payment: the app asks whether the card was charged, and this method
   * answers. The answer is yes if the back end lists the sale, because it lists a sale only after the card was charged.
   * If the back end doesn't respond, the question stays open until the next call.
   */
  private async answerForTerminal(): Promise<void> {
    const number = await this.page.evaluate(() => window.soak?.unansweredSale());
    if (number === undefined) return;
    // If the terminal has just charged the card, the back end needs a moment to learn about it.
    await pause(500);
    const isCharged = await this.books.hasSale(number).catch(() => undefined);
    if (isCharged === undefined) return;
    this.questions++;
    await this.page.evaluate((isApproved) => window.soak?.answer(isApproved), isCharged);
  }

  private async untilOpen(): Promise<void> {
    await this.page.waitForFunction(() => window.soak !== undefined);
  }

  private async setNetwork(isThere: boolean): Promise<void> {
    if (isThere === !this.isCut) return;
    this.isCut = !isThere;
    if (isThere) {
      await this.page.unroute(backEndRequests);
      return;
    }
    this.cuts++;
    await this.page.route(backEndRequests, (route) => route.abort());
  }
}
