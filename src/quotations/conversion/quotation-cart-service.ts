import { formatDate } from '@angular/common';
import { effect, inject, Injector, Service } from '@angular/core';
import { DATE_FORMAT, DATE_FORMAT_DISPLAY, PermissionKey, SellType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { LoaderService } from '../../core/messages/loader-service';
import { MessageService } from '../../core/messages/message-service';
import { formatAmount, roundAmount } from '../../core/money/money-helpers';
import { PermissionService } from '../../core/permissions/permission-service';
import { injectText } from '../../core/text/inject-text';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { hasSufficientStock } from '../../products/stock/stock-availability';
import { createLines } from '../../sale/cart/adding/add-item';
import type { SellItem } from '../../sale/cart/adding/sell-item';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import { CartQuestions } from '../../sale/cart/cart-questions';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import type { Refusal } from '../../sale/cart/checks/refusal';
import { OfferService } from '../../sale/cart/promotions/offer-service';
import type { CartRules, QuotedContents } from '../../sale/cart/sale-cart';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { ShopSettings } from '../../state/shop-settings';
import { dayFromNow } from '../create/quotation-payload';
import type { Quotation } from '../quotation';
import { QuotationService } from '../quotation-service';
import { type LineProblem, mapQuotationLines } from './map-quotation-lines';
import { quotedDiscount } from './quoted-discount';

/**
 * How long the app waits for a quotation. This has to be shorter than the time after which the loading spinner closes
 * itself. Once the spinner is gone, the cashier may start another cart, and a late quotation would replace that cart.
 */
const LIMIT_MS = 9_000;

/** The quoted products that can still be sold, and messages that tell the cashier what is wrong with the others. */
interface ConvertedQuotation {
  readonly contents: QuotedContents;
  /**
   * The discount on the whole quotation, as a percentage or an amount in riyals, depending on the discount type. The
   * app compares it with the discount in the cart, and tells the cashier if the cart's discount is lower because some
   * products can't be sold any more.
   */
  readonly quotedDiscount: number;
  readonly problems: readonly string[];
}

/** Puts a quotation into the cart when the customer comes back to buy. */
@Service()
export class QuotationCartService {
  private readonly quotations = inject(QuotationService);
  private readonly payments = inject(SalePaymentService);
  private readonly cart = inject(SaleCartService);
  private readonly cartMessages = inject(CartMessageService);
  private readonly questions = inject(CartQuestions);
  private readonly rules = inject(CartRulesService);
  private readonly offers = inject(OfferService);
  private readonly settings = inject(ShopSettings);
  private readonly connection = inject(OnlineOfflineService);
  private readonly messages = inject(MessageService);
  private readonly permissions = inject(PermissionService);
  private readonly text = injectText();
  private readonly loader = inject(LoaderService);
  private readonly injector = inject(Injector);

  /**
   * Replaces the cart with the products of a quotation. If the quotation can't be loaded, or if none of its products
   * can be sold, the current cart is kept.
   */
  async fetchAndSetQuotation(id: number): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    try {
      await this.loader.presentSpinner();
      const { quotation, converted } = await answerOf(this.load(id), LIMIT_MS).finally(() =>
        this.loader.dismissSpinner(),
      );
      await this.takeOver(quotation, converted);
    } catch (error) {
      console.error(`Quotation ${id} could not be loaded into the cart.`, error);
      await this.messages.error(this.text('The quotation could not be loaded'));
    }
  }

  private async load(id: number) {
    await this.payments.recover();
    const [quotation] = await Promise.all([answerOf(this.quotations.getQuote(id)), this.loadPrices()]);
    return { quotation, converted: await this.convert(quotation) };
  }

  /** Loads the price and tax settings again, because they may have changed since the app was opened. */
  private async loadPrices(): Promise<void> {
    await Promise.all([
      this.settings.get('priceConfiguration'),
      this.settings.get('taxConfiguration'),
      this.settings.get('Taxes'),
    ]);
  }

  private async convert(quotation: Quotation): Promise<ConvertedQuotation> {
    const rules = await this.rules.get();
    const { items: quoted, problems } = mapQuotationLines(quotation, rules);
    // Use the promotions that this branch has today, because the quotation may be old or from another branch.
    const items = await Promise.all(
      quoted.map(async (item) => ({
        ...item,
        variant: await this.offers.withActivePromotion(item.variant),
      })),
    );

    const { sellType: priceMode } = quotation;
    const lined = createLines(items, priceMode, rules);
    const refused = Array.from(lined.refusals, ([item, refusal]) => this.refusalText(item, refusal, rules));
    const others = problems.map((problem) => this.problemText(problem));
    const sold = items.filter((item) => !lined.refusals.has(item)).map(({ line }) => line);
    const isListOpen = priceMode === SellType.Retail || this.permissions.has(PermissionKey.SELL_AT_WHOLESALE);
    return {
      contents: {
        lines: lined.lines,
        priceMode,
        priceConfiguration: rules.priceConfiguration,
        quoted: {
          quantities: Object.fromEntries(lined.lines.map(({ cartToken, quantity }) => [cartToken, quantity])),
          isLimit: !isListOpen,
        },
        generalDiscount: quotedDiscount(quotation, rules.priceConfiguration, sold),
        customer: quotation.Customer ?? null,
      },
      quotedDiscount: quotedDiscount(quotation, rules.priceConfiguration).amount,
      problems: [...new Set([...refused, ...others])],
    };
  }

  private async takeOver(quotation: Quotation, converted: ConvertedQuotation): Promise<void> {
    const { contents, problems, quotedDiscount } = converted;
    if (contents.lines.length === 0) {
      await this.tell([this.text('None of the quoted products could be added to the cart'), ...problems]);
      return;
    }
    if (this.payments.isCartCharged()) {
      await this.cartMessages.tellRefusal({ reason: 'paymentUnderWay' });
      return;
    }
    // Ask the cashier before the quotation replaces the current cart, because the cart may belong to another customer
    // who hasn't paid yet.
    if (!this.cart.isEmpty() && !(await this.questions.mayClear())) return;
    if (!this.cart.clear()) return;
    await this.cart.loadQuotation(contents);

    const lastDay = lastDayOfExpired(quotation);
    const off = changedAmount(quotedDiscount, this.cart.enteredDiscount().amount);
    const total = changedAmount(quotation.totalPriceTaxInclusive, this.cart.totals().total);
    await this.tell([
      ...(lastDay ? [this.text('The quotation expired on {{date}}', { date: lastDay })] : []),
      ...problems,
      ...(off ? [this.text('Discount in the quotation: {{quoted}} SAR, now: {{now}} SAR', off)] : []),
      ...(total ? [this.text('Total in the quotation: {{quoted}} SAR, now: {{now}} SAR', total)] : []),
    ]);
  }

  /**
   * Tells the cashier how the cart differs from the quotation, for example if a product is missing. The message closes
   * when the cart is replaced, because it doesn't apply to the next cart.
   */
  private async tell(problems: readonly string[]): Promise<void> {
    if (problems.length === 0) return;
    const saleId = this.cart.saleId();
    const close = await this.messages.errorList(problems);
    const watch = effect(
      () => {
        if (this.cart.saleId() === saleId) return;
        watch.destroy();
        close();
      },
      { injector: this.injector },
    );
  }

  private problemText(problem: LineProblem): string {
    switch (problem.reason) {
      case 'deleted':
        return this.text('Some products in your quote have been deleted permanently');
      case 'unsellable':
        return this.cartMessages.textOf({ reason: 'unsellable', name: problem.name });
      case 'tracked':
        return this.text(
          '{{product_name}} is now tracked by serial number or batch. Add it to the cart yourself.',
          {
            product_name: problem.name,
          },
        );
    }
  }

  private refusalText({ variant }: SellItem, refusal: Refusal, { register }: CartRules): string {
    if (refusal.reason !== 'moreThanAvailable' && refusal.reason !== 'soldOut')
      return this.cartMessages.textOf(refusal);
    const isSoldOut = refusal.reason === 'soldOut' || !hasSufficientStock(register, variant);
    return this.text(isSoldOut ? 'zero_or_less_qty' : 'not_enough_qty', { product_name: variant.name });
  }
}

/**
 * Returns the last valid day of an expired quotation, in the same format as in the list of quotations. Returns
 * `undefined` if the quotation is still valid. A quotation is still valid on its last day.
 */
function lastDayOfExpired({ expiryDate }: Quotation): string | undefined {
  if (!expiryDate) return undefined;
  const lastDay = (format: string) => formatDate(expiryDate, format, 'en-US', 'UTC');
  return lastDay(DATE_FORMAT) < dayFromNow(0) ? lastDay(DATE_FORMAT_DISPLAY) : undefined;
}

function changedAmount(quoted: number, now: number) {
  const amounts = { quoted: formatAmount(roundAmount(quoted)), now: formatAmount(roundAmount(now)) };
  return amounts.quoted === amounts.now ? undefined : amounts;
}
