import { SellType } from '../../core/app-constants';
import { addItem } from './adding/add-item';
import { assignPromotions } from './promotions/assign-promotions';
import { calculateTotals } from './totals/calculate-totals';
import type { CartLine } from './cart-line';
import { spreadGeneralDiscount, withoutDiscount, withoutDiscountShare } from './totals/general-discount';
import { isSameRecord } from './is-same-record';
import type { Refusal } from './checks/refusal';
import { checkQuoted } from './checks/sale-checks';
import {
  cartAfter,
  type CartContents,
  type CartRules,
  type GeneralDiscount,
  noGeneralDiscount,
  type QuotedContents,
  type SaleCart,
} from './sale-cart';
import type { SellItem } from './adding/sell-item';

/** What happened to the cart. */
export type CartChange =
  | { readonly type: 'add'; readonly item: SellItem }
  | { readonly type: 'edit'; readonly line: CartLine }
  | { readonly type: 'delete'; readonly cartToken: string }
  | { readonly type: 'priceMode'; readonly priceMode: SellType }
  | { readonly type: 'generalDiscount'; readonly discount: GeneralDiscount }
  /** A quotation takes the place of all that was there. */
  | { readonly type: 'fill'; readonly contents: QuotedContents }
  /** Prices, taxes or settings are other ones now, or the cart comes from the store. */
  | { readonly type: 'rules' };

export interface ChangedCart {
  readonly cart: SaleCart;
  /** why the change, or a discount that the cart had, was dropped */
  readonly refusal?: Refusal;
}

export function changeCart(cart: SaleCart, change: CartChange, rules: CartRules): ChangedCart {
  const changed = applyChange(cart, change, rules);
  if ('reason' in changed) return { cart, refusal: changed };
  const refusal = checkQuoted(changed);
  return refusal ? { cart, refusal } : calculateCart(changed, rules);
}

/** Promotions come first: the general discount is measured on what they leave, and taxes on what both do. */
function calculateCart(contents: CartContents, rules: CartRules): ChangedCart {
  const { priceMode } = contents;
  if (contents.lines.length === 0) return { cart: cartAfter(contents) };

  const promoted = assignPromotions(contents.lines.map(withoutDiscountShare), priceMode, rules);
  const discounted = spreadGeneralDiscount(promoted.lines, contents.generalDiscount);
  const libraryCart = discounted.lines === promoted.lines ? promoted.libraryCart : undefined;
  const { generalDiscount, refusal } = discounted;
  const { lines, totals } = calculateTotals(
    { lines: discounted.lines, priceMode, generalDiscount },
    rules,
    libraryCart,
  );
  const { promotionGroups } = promoted;
  return {
    cart: {
      ...contents,
      lines: keepUnchanged(lines, contents.lines),
      generalDiscount,
      promotionGroups,
      totals,
    },
    refusal,
  };
}

/** A line that comes out as it was stays the same record: lists draw it and the store writes it once. */
function keepUnchanged(lines: readonly CartLine[], before: readonly CartLine[]): readonly CartLine[] {
  return lines.map((line, position) => {
    const old = before[position];
    return old && isSameRecord(line, old) ? old : line;
  });
}

function applyChange(cart: SaleCart, change: CartChange, rules: CartRules): CartContents | Refusal {
  switch (change.type) {
    case 'add': {
      const lines = addItem(cart, change.item, rules);
      return 'reason' in lines ? lines : { ...cart, lines };
    }
    case 'edit':
      return replaceLine(cart, change.line);
    case 'delete':
      return { ...cart, lines: cart.lines.filter(({ cartToken }) => cartToken !== change.cartToken) };
    case 'priceMode':
      return change.priceMode === cart.priceMode ? cart : repriceLines(cart, change.priceMode);
    case 'generalDiscount':
      return { ...cart, generalDiscount: change.discount };
    case 'fill':
      return {
        ...cart,
        ...change.contents,
        priceModeBefore: cart.priceModeBefore ?? cart.priceMode,
        isCustomerQuoted: true,
      };
    case 'rules':
      return cart;
  }
}

/** A line edited by hand and a general discount are never in force together. */
function replaceLine(cart: SaleCart, edited: CartLine): CartContents {
  return {
    ...cart,
    lines: cart.lines.map((line) => (line.cartToken === edited.cartToken ? edited : line)),
    generalDiscount: noGeneralDiscount,
  };
}

/** Other prices end everything that was agreed on the old ones. */
function repriceLines(cart: SaleCart, priceMode: SellType): CartContents {
  return {
    ...cart,
    priceMode,
    priceModeBefore: undefined,
    quotedLimits: undefined,
    lines: cart.lines.map((line) => {
      const price = priceMode === SellType.Retail ? line.retailPrice : line.wholeSalePrice;
      return { ...withoutDiscount({ ...line, price }), mainPrice: undefined };
    }),
    generalDiscount: noGeneralDiscount,
  };
}
