import { SellType } from '../../core/app-constants';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { addItem } from './adding/add-item';
import { convertToCartPrices } from './adding/convert-to-cart-prices';
import type { SellItem } from './adding/sell-item';
import type { CartLine } from './cart-line';
import { isCausedByPromotion, type Refusal } from './checks/refusal';
import { checkQuoted } from './checks/sale-checks';
import { isSameRecord } from './is-same-record';
import { assignPromotions } from './promotions/assign-promotions';
import {
  nextCart,
  type CartContents,
  type CartRules,
  type GeneralDiscount,
  enteredCartDiscount,
  noGeneralDiscount,
  type QuotedContents,
  rulesOf,
  type SaleCart,
} from './sale-cart';
import { calculateTotals } from './totals/calculate-totals';
import {
  getDiscountShare,
  hasOwnDiscount,
  suspendOwnDiscount,
  spreadGeneralDiscount,
  withoutDiscount,
  withOwnDiscount,
} from './totals/general-discount';

/** New values for a line of the cart. `cartToken` is the ID of the line. Fields that are left out keep their values. */
export type LineEdit = Pick<CartLine, 'cartToken'> & Partial<CartLine>;

export type CartChange =
  | { readonly type: 'add'; readonly item: SellItem }
  | { readonly type: 'edit'; readonly line: LineEdit }
  | { readonly type: 'delete'; readonly cartToken: string }
  | { readonly type: 'priceMode'; readonly priceMode: SellType }
  | { readonly type: 'generalDiscount'; readonly discount: GeneralDiscount }
  /** Replaces the whole content of the cart with the products of a quotation. */
  | { readonly type: 'loadQuotation'; readonly contents: QuotedContents }
  /** Calculates the cart again, because the merchant's taxes or settings have changed. */
  | { readonly type: 'rules' };

export interface ChangedCart {
  readonly cart: SaleCart;
  /**
   * The reason why the change was refused, or a warning about a change that was applied. A warning says that the
   * discount on the whole cart was removed, or that a line now has a price that isn't allowed. The cashier has to
   * correct or delete such a line before the payment.
   */
  readonly refusal?: Refusal;
}

interface PricedCart {
  readonly cart: Pick<
    SaleCart,
    'lines' | 'priceMode' | 'generalDiscount' | 'idleDiscount' | 'promotionGroups' | 'totals'
  >;
  readonly refusal?: Refusal;
}

export function changeCart(cart: SaleCart, change: CartChange, shopRules: CartRules): ChangedCart {
  const rules = rulesOf(change.type === 'loadQuotation' ? change.contents : cart, shopRules);
  const contents = applyChange(cart, change, rules, shopRules.priceConfiguration);
  if ('reason' in contents) return { cart, refusal: contents };
  const notQuoted = checkQuoted(contents);
  if (notQuoted) return { cart, refusal: notQuoted };

  const changed = calculateCart(contents, rules);
  const refusals = newRefusals(cart, changed.cart);
  const byOffer = refusals.find(isCausedByPromotion);
  // Adding or editing a line can trigger a promotion that makes the price of a product too low, for example lower than
  // its cost. The app doesn't start a payment while the cart contains such a price. So refuse the change.
  if (byOffer && (change.type === 'add' || change.type === 'edit')) return { cart, refusal: byOffer };

  const isEnded = enteredCartDiscount(cart).amount > 0 && enteredCartDiscount(contents).amount === 0;
  const ended: Refusal | undefined =
    isEnded && change.type !== 'generalDiscount' ? { reason: 'discountEnded' } : undefined;
  return {
    cart: change.type === 'loadQuotation' ? withQuotedShare(changed.cart) : changed.cart,
    refusal: changed.refusal ?? refusals[0] ?? ended,
  };
}

function withQuotedShare(cart: SaleCart): SaleCart {
  const { quoted, lines } = cart;
  return quoted ? { ...cart, quoted: { ...quoted, discountShare: getDiscountShare(lines) } } : cart;
}

/**
 * Finds the lines whose price was allowed before the change but isn't allowed any more, and returns the reason for each
 * of them.
 */
function newRefusals(before: SaleCart, after: SaleCart): readonly Refusal[] {
  const known = new Set(before.totals.refusedLines.map(({ cartToken }) => cartToken));
  return after.totals.refusedLines
    .filter(({ cartToken }) => !known.has(cartToken))
    .map(({ refusal }) => refusal);
}

function calculateCart(contents: CartContents, rules: CartRules): ChangedCart {
  if (contents.lines.length === 0) return { cart: nextCart(contents) };

  const { cart, refusal } = chooseDiscount(contents, rules);
  const { priceConfiguration } = rules;
  return {
    cart: {
      ...contents,
      priceConfiguration: priceConfiguration.sellTaxStatus && priceConfiguration,
      idleDiscount: undefined,
      ...cart,
      lines: keepUnchanged(cart.lines, contents.lines),
    },
    refusal,
  };
}

/**
 * Applies either the discount on the whole cart or the discounts on single lines, whichever saves the customer more.
 * The cart also keeps the discounts that don't apply, because they may save more after a later change.
 */
function chooseDiscount(contents: CartContents, rules: CartRules): PricedCart {
  const { priceMode } = contents;
  const lines = contents.lines.map(withOwnDiscount);
  const own = priceLines({ lines, priceMode, generalDiscount: noGeneralDiscount }, rules);
  const generalDiscount = enteredCartDiscount(contents);
  if (generalDiscount.amount === 0) return own;

  const undiscounted = lines.map(suspendOwnDiscount);
  const general = priceLines({ lines: undiscounted, priceMode, generalDiscount }, rules);
  if (general.refusal) return { ...own, refusal: general.refusal };
  const isOutdone = lines.some(hasOwnDiscount) && own.cart.totals.total <= general.cart.totals.total;
  return isOutdone ? { cart: { ...own.cart, idleDiscount: generalDiscount } } : general;
}

/**
 * Calculates the promotions first, then the discount on the whole cart from the remaining amount, and finally the
 * taxes.
 */
function priceLines(
  { lines, priceMode, generalDiscount }: Pick<SaleCart, 'lines' | 'priceMode' | 'generalDiscount'>,
  rules: CartRules,
): PricedCart {
  const promoted = assignPromotions(lines, priceMode, rules);
  const { refusal, ...discounted } = spreadGeneralDiscount(promoted.lines, generalDiscount);
  const cart = { ...promoted, ...discounted, priceMode };
  return { cart: { ...cart, ...calculateTotals(cart, rules) }, refusal };
}

/**
 * Returns the new lines, but reuses the old object of each line that hasn't changed. The page then doesn't render this
 * line again, and the cached JSON of the line stays valid.
 */
function keepUnchanged(lines: readonly CartLine[], before: readonly CartLine[]): readonly CartLine[] {
  return lines.map((line, position) => {
    const old = before[position];
    return old && isSameRecord(line, old) ? old : line;
  });
}

function applyChange(
  cart: SaleCart,
  change: CartChange,
  rules: CartRules,
  shopPrices: PriceConfiguration,
): CartContents | Refusal {
  switch (change.type) {
    case 'add': {
      const lines = addItem(cart, convertToCartPrices(change.item, shopPrices, rules), rules);
      return 'reason' in lines ? lines : { ...cart, lines };
    }
    case 'edit':
      return editLine(cart, change.line);
    case 'delete':
      return { ...cart, lines: cart.lines.filter(({ cartToken }) => cartToken !== change.cartToken) };
    case 'priceMode':
      return change.priceMode === cart.priceMode ? cart : repriceLines(cart, change.priceMode);
    case 'generalDiscount':
      return { ...cart, generalDiscount: change.discount, idleDiscount: undefined };
    case 'loadQuotation':
      return {
        ...cart,
        idleDiscount: undefined,
        isRefused: undefined,
        ...change.contents,
        priceModeBefore: cart.priceModeBefore ?? cart.priceMode,
        isCustomerQuoted: true,
      };
    case 'rules':
      return cart;
  }
}

/**
 * Changes a line. If the line gets a new price or discount, the discount on the whole cart is removed, because it was
 * agreed for the old prices. A new quantity doesn't remove it.
 */
function editLine(cart: SaleCart, edit: LineEdit): CartContents {
  const before = cart.lines.find(({ cartToken }) => cartToken === edit.cartToken);
  if (!before) return cart;
  const edited = { ...withOwnDiscount(before), ...edit };
  const lines = cart.lines.map((line) => (line === before ? edited : line));
  return isSamePrice(before, edited)
    ? { ...cart, lines }
    : { ...cart, lines, generalDiscount: noGeneralDiscount, idleDiscount: undefined };
}

export function isSamePrice(before: CartLine, edited: CartLine): boolean {
  const [one, other] = [withOwnDiscount(before), withOwnDiscount(edited)];
  return one.price === other.price && one.discountPercentage === other.discountPercentage;
}

/**
 * Switches the lines between retail and wholesale prices. Removes prices and discounts that the cashier entered by
 * hand, because they were based on the old prices. Also removes a quotation's limits on quantities, because they only
 * apply to the quoted prices.
 */
function repriceLines(cart: SaleCart, priceMode: SellType): CartContents {
  return {
    ...cart,
    priceMode,
    priceModeBefore: undefined,
    quoted: undefined,
    lines: cart.lines.map((line) => {
      const price = priceMode === SellType.Retail ? line.retailPrice : line.wholeSalePrice;
      return { ...withoutDiscount({ ...line, price }), mainPrice: undefined };
    }),
    generalDiscount: noGeneralDiscount,
    idleDiscount: undefined,
  };
}
