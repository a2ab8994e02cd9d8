import { SellType } from '../../core/app-constants';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { addItem } from './adding/add-item';
import { priceAsCart } from './adding/price-as-cart';
import { assignPromotions } from './promotions/assign-promotions';
import { calculateTotals } from './totals/calculate-totals';
import type { CartLine } from './cart-line';
import {
  getDiscountShare,
  hasOwnDiscount,
  setDiscountAside,
  spreadGeneralDiscount,
  withoutDiscount,
  withOwnDiscount,
} from './totals/general-discount';
import { isSameRecord } from './is-same-record';
import { isByOffer, type Refusal } from './checks/refusal';
import { checkQuoted } from './checks/sale-checks';
import {
  cartAfter,
  type CartContents,
  type CartRules,
  type GeneralDiscount,
  givenDiscount,
  noGeneralDiscount,
  type QuotedContents,
  rulesOf,
  type SaleCart,
} from './sale-cart';
import type { SellItem } from './adding/sell-item';

/** What changes in a line, by the names of its fields; all else stays as it is in the cart by then. */
export type LineEdit = Pick<CartLine, 'cartToken'> & Partial<CartLine>;

/** What happened to the cart. */
export type CartChange =
  | { readonly type: 'add'; readonly item: SellItem }
  | { readonly type: 'edit'; readonly line: LineEdit }
  | { readonly type: 'delete'; readonly cartToken: string }
  | { readonly type: 'priceMode'; readonly priceMode: SellType }
  | { readonly type: 'generalDiscount'; readonly discount: GeneralDiscount }
  /** A quotation takes the place of all that was there. */
  | { readonly type: 'fill'; readonly contents: QuotedContents }
  /** Prices, taxes or settings are other ones now, or the cart comes from the store. */
  | { readonly type: 'rules' };

export interface ChangedCart {
  readonly cart: SaleCart;
  /** why the change, or a discount that the cart had, was dropped, or a line can’t be sold at its price */
  readonly refusal?: Refusal;
}

/** What is calculated of a cart. */
interface PricedCart {
  readonly cart: Pick<
    SaleCart,
    'lines' | 'priceMode' | 'generalDiscount' | 'idleDiscount' | 'promotionGroups' | 'totals'
  >;
  readonly refusal?: Refusal;
}

export function changeCart(cart: SaleCart, change: CartChange, shopRules: CartRules): ChangedCart {
  const rules = rulesOf(change.type === 'fill' ? change.contents : cart, shopRules);
  const contents = applyChange(cart, change, rules, shopRules.priceConfiguration);
  if ('reason' in contents) return { cart, refusal: contents };
  const notQuoted = checkQuoted(contents);
  if (notQuoted) return { cart, refusal: notQuoted };

  const changed = calculateCart(contents, rules);
  const refusals = newRefusals(cart, changed.cart);
  const byOffer = refusals.find(isByOffer);
  // Nobody could sell such a cart, and not everybody may take lines out again.
  if (byOffer && (change.type === 'add' || change.type === 'edit')) return { cart, refusal: byOffer };

  const isEnded = givenDiscount(cart).amount > 0 && givenDiscount(contents).amount === 0;
  const ended: Refusal | undefined =
    isEnded && change.type !== 'generalDiscount' ? { reason: 'discountEnded' } : undefined;
  return {
    cart: change.type === 'fill' ? withQuotedShare(changed.cart) : changed.cart,
    refusal: changed.refusal ?? refusals[0] ?? ended,
  };
}

function withQuotedShare(cart: SaleCart): SaleCart {
  const { quoted, lines } = cart;
  return quoted ? { ...cart, quoted: { ...quoted, discountShare: getDiscountShare(lines) } } : cart;
}

/** Of lines whose price was allowed before. */
function newRefusals(before: SaleCart, after: SaleCart): readonly Refusal[] {
  const known = new Set(before.totals.refusedLines.map(({ cartToken }) => cartToken));
  return after.totals.refusedLines
    .filter(({ cartToken }) => !known.has(cartToken))
    .map(({ refusal }) => refusal);
}

function calculateCart(contents: CartContents, rules: CartRules): ChangedCart {
  if (contents.lines.length === 0) return { cart: cartAfter(contents) };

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

/** The general discount counts as long as it takes more off than the lines’ own, which stay beneath it. */
function chooseDiscount(contents: CartContents, rules: CartRules): PricedCart {
  const { priceMode } = contents;
  const lines = contents.lines.map(withOwnDiscount);
  const own = priceLines({ lines, priceMode, generalDiscount: noGeneralDiscount }, rules);
  const generalDiscount = givenDiscount(contents);
  if (generalDiscount.amount === 0) return own;

  const undiscounted = lines.map(setDiscountAside);
  const general = priceLines({ lines: undiscounted, priceMode, generalDiscount }, rules);
  if (general.refusal) return { ...own, refusal: general.refusal };
  const isOutdone = lines.some(hasOwnDiscount) && own.cart.totals.total <= general.cart.totals.total;
  return isOutdone ? { cart: { ...own.cart, idleDiscount: generalDiscount } } : general;
}

/** Promotions come first: the general discount is measured on what they leave, and taxes on what both do. */
function priceLines(
  { lines, priceMode, generalDiscount }: Pick<SaleCart, 'lines' | 'priceMode' | 'generalDiscount'>,
  rules: CartRules,
): PricedCart {
  const promoted = assignPromotions(lines, priceMode, rules);
  const { refusal, ...discounted } = spreadGeneralDiscount(promoted.lines, generalDiscount);
  const cart = { ...promoted, ...discounted, priceMode };
  return { cart: { ...cart, ...calculateTotals(cart, rules) }, refusal };
}

/** A line that comes out as it was stays the same record: lists draw it and the store writes it once. */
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
      const lines = addItem(cart, priceAsCart(change.item, shopPrices, rules), rules);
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
    case 'fill':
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

/** The general discount goes on with another quantity, but a new price or discount of a line ends it. */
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

/** Other prices end everything that was agreed on the old ones. */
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
