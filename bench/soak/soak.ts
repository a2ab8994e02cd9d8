import { setTimeout as pause } from 'node:timers/promises';
import type { Browser } from 'playwright';
import type { RunningBackEnd } from '../../back-end/back-end';
import { callDevSwitch } from '../../back-end/demo-client.testing';
import { Books, type BookedSale } from './books';
import { type SoakedRegister, SoakedTill } from './soaked-till';

const registers: readonly SoakedRegister[] = [
  { id: 6, email: 'cashier@example.com', name: 'Express', location: 'Riyadh Main', locationId: 1 },
  { id: 9, email: 'manager.new@example.com', name: 'Olaya 2', location: 'Olaya, Riyadh', locationId: 2 },
];

/**
 * The failures and delays that the test causes in the back end, one after the other, each for up to a second. Lost
 * responses are in the list twice, so that they happen more often.
 */
const failures: readonly (readonly [devSwitch: string, body: object])[] = [
  ['lose-sale-answers', { next: 99 }],
  ['lose-sale-answers', { next: 99 }],
  ['fail', { next: 99, status: 500 }],
  ['fail', { next: 99, status: 503 }],
  ['fail', { next: 99, status: 0 }],
  ['slow', { ms: 300 }],
];
/**
 * How to end each kind of simulated failure. The keys are the back end's switches for failures, and the values are the
 * request bodies that turn the switches off.
 */
const endOfFailure: Readonly<Record<string, object>> = {
  'lose-sale-answers': { next: 0 },
  fail: { next: 0 },
  slow: { ms: 0 },
};

export interface SoakResult {
  /** The number of events of each kind, such as page reloads. */
  readonly counts: Readonly<Record<string, number>>;
  /** Descriptions of all errors in the back end's data, such as a missing sale or an incorrect stock level. */
  readonly faults: readonly string[];
}

/**
 * Lets two devices sell at the same time: one uses the back end's older API, the other the newer one. Meanwhile, pages
 * are reloaded, the network fails, and the back end fails, refuses sales and loses responses. At the end, every sale
 * must be stored exactly once.
 */
export async function soak(
  browser: Browser,
  server: RunningBackEnd,
  salesOfEach: number,
): Promise<SoakResult> {
  const dev = (devSwitch: string, body: object) => callDevSwitch(server.address, devSwitch, body);
  await dev('remote-configuration', { marketingPopupMobile: [] });
  await dev('settings', { 'sell.on.quantity.lt.zero': '1' });
  const books = await Books.open(server);
  const tills = await Promise.all(
    registers.map((register) => SoakedTill.open(browser, server.address, register, books)),
  );

  await dev('refuse-uploads', { every: 7 });
  let failureCount = 0;
  let isOver = false;
  const trouble = async () => {
    while (!isOver) {
      const [devSwitch, body] = failures[failureCount++ % failures.length] ?? ['slow', {}];
      await dev(devSwitch, body);
      await pause(1_000 * Math.random());
      await dev(devSwitch, endOfFailure[devSwitch] ?? {});
      await pause(1_000 * Math.random());
    }
    await dev('refuse-uploads', { every: 0 });
  };
  const selling = Promise.all(tills.map((till) => till.sell(salesOfEach))).finally(() => (isOver = true));
  await Promise.all([selling, trouble()]);
  for (const till of tills) await till.settle();

  const sold = await books.newSales();
  const faults = await Promise.all(tills.map((till) => till.compare(sold.filter(isOf(till.register)))));
  const sum = (count: (till: SoakedTill) => number) => tills.reduce((all, till) => all + count(till), 0);
  await Promise.all(tills.map((till) => till.close()));
  return {
    counts: {
      'sales stored in the back end': sold.length,
      'of these, made offline': sold.filter(isOffline).length,
      'of these, paid at the phone’s card terminal': sold.filter(isByPhone).length,
      'page reloads': sum(({ reloads }) => reloads),
      'network failures': sum(({ cuts }) => cuts),
      'lost answers of card terminals': sum(({ questions }) => questions),
      'back end failures': failureCount,
    },
    faults: faults.flat(),
  };
}

const isOf =
  ({ id }: SoakedRegister) =>
  ({ registerId }: BookedSale) =>
    registerId === id;

const isByPhone = ({ PayableInvoice }: BookedSale) => PayableInvoice.paymentMethod === 'Velmo Pay';

/** Checks whether a sale was made offline. Only offline sales have numbers such as "S20240306-5E812A-16". */
function isOffline({ displayInvoiceNumber }: BookedSale): boolean {
  return displayInvoiceNumber.split('-').length > 2;
}
