import { TrackTypeConstant } from '../../shared-types/product-enums';
import { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import { copyRecord } from '../copy-record';
import { DiscountTypeConstant } from '../enums/cart-enums';
import { AmountTypeConstant, SaleTypeConstant } from '../enums/common-enums';
import { VariantTypesConstant } from '../enums/offline-pos-enums';
import {
  InvalidSearchParameters,
  InvalidSerialNumberError,
  OutOfStockError,
  ProductNotFoundInCart,
} from '../errors/cart-errors';
import { CartTotalsService } from './cart-totals-service';
import type {
  Cart,
  CartDiscount,
  CartLineItem,
  CartLineItemExtra,
  LineItemSearch,
  LinePrices,
  PriceMode,
  TaxMode,
  TrackDetail,
  ValidationSettings,
} from './cart-types';
import { cartValidationService } from './cart-validation-service';
import { newCart, noInvoiceDiscount, resetCart } from './new-cart';

/**
 * The operations on a cart. Each operation returns a new cart with all amounts recalculated. It never changes the given
 * cart, not even if it throws an error.
 */
export class CartCalculationService extends CartTotalsService {
  getNewCart(
    priceMode: PriceMode,
    taxMode: TaxMode,
    categories: readonly unknown[],
    validationSettings: ValidationSettings,
  ): Cart {
    return newCart(priceMode, taxMode, categories, validationSettings);
  }

  /**
   * Returns a new, empty cart with the settings of the given cart, such as its price mode. Fields in `overrides` take
   * precedence.
   */
  resetCart(cart: Cart, overrides: Partial<Cart> = {}): Cart {
    return resetCart(cart, overrides);
  }

  /**
   * Adds a line at the top of the cart. If `merge` is true and the cart already has a line with the same `sku`, only
   * the quantity of that line is raised. The prices and discounts of that line stay the same.
   */
  addLineItem(
    cart: Cart,
    line: CartLineItem,
    quantity = 1,
    merge = true,
    serials: readonly string[] = [],
  ): Cart {
    if (!cart.validationSettings.allowInsufficientStock && !cartValidationService.isItemInStock(line)) {
      throw new OutOfStockError();
    }
    const position = cart.lineItems.findIndex(({ sku }) => sku === line.sku);
    const merged = merge ? cart.lineItems[position] : undefined;

    let newQuantity = quantity + (merged?.quantity ?? 0);
    let trackDetails = line.trackDetails;
    if (line.trackType && trackDetails.length > 0) {
      const tracks = (merged ?? line).trackDetails;
      trackDetails =
        line.trackType === TrackTypeConstant.Batch
          ? this.getBatchTrackDetails(tracks, this.countContent(line, newQuantity))
          : this.getSerialTrackDetails(tracks, serials, merge);
      newQuantity = quantityFromTracks(line, trackDetails, newQuantity);
    }

    return merged
      ? this.updateLineItem(cart, position, { quantity: newQuantity, trackDetails })
      : this.calculateCart({ ...cart, lineItems: [{ ...line, trackDetails }, ...cart.lineItems] });
  }

  removeLineItem(cart: Cart, search: LineItemSearch): Cart {
    const { position } = findBySearch(cart.lineItems, search);
    return this.calculateCart({ ...cart, lineItems: cart.lineItems.filter((_, i) => i !== position) });
  }

  updateLineItemQuantity(cart: Cart, search: LineItemSearch, quantity: number): Cart {
    const { item: line, position } = findBySearch(cart.lineItems, search);
    if (quantity === 0) return this.removeLineItem(cart, { index: position });

    const trackDetails =
      line.trackType === TrackTypeConstant.Batch
        ? this.getBatchTrackDetails(line.trackDetails, this.countContent(line, quantity))
        : line.trackDetails;
    return this.updateLineItem(cart, position, { quantity, trackDetails });
  }

  /** Sets how many pieces of an extra come with each unit of the line. */
  updateLineItemExtraQuantity(
    cart: Cart,
    search: LineItemSearch,
    extraSearch: LineItemSearch,
    quantity: number,
  ): Cart {
    const { item: line, position } = findBySearch(cart.lineItems, search);
    if (line.extras.length === 0) throw new ProductNotFoundInCart(search);

    const { item: chosen } = findBySearch(line.extras, extraSearch);
    const extras = line.extras.map((extra) => (extra === chosen ? { ...extra, quantity } : extra));
    return this.updateLineItem(cart, position, { extras });
  }

  /**
   * Replaces the serial numbers of a cart line, and sets the line's quantity to the number of new serial numbers. A
   * pack keeps its quantity, because its serial numbers belong to the products inside.
   */
  updateSerialNumbersForLineItems(cart: Cart, serials: readonly string[], search: LineItemSearch): Cart {
    const { item: line, position } = findBySearch(cart.lineItems, search);
    const trackDetails = this.getSerialTrackDetails(line.trackDetails, serials);
    const quantity = quantityFromTracks(line, trackDetails, line.quantity);
    return this.updateLineItem(cart, position, { trackDetails, quantity });
  }

  /** Sets a discount on a line and removes the invoice discount, because a cashier can't give both. */
  updateLineItemDiscount(
    cart: Cart,
    amount: number,
    amountType: AmountTypeConstant,
    search: LineItemSearch,
  ): Cart {
    const { item: line, position } = findBySearch(cart.lineItems, search);
    const unitAmount = this.removeTax(cart, line, amount);
    const discount: CartDiscount = {
      name: '',
      rate: amount,
      amountType,
      type: DiscountTypeConstant.Product,
      unitAmount,
      total: unitAmount,
    };
    const discounts = line.discounts.filter(({ type }) => type === DiscountTypeConstant.Promotion);
    return this.updateLineItem({ ...cart, discount: noInvoiceDiscount(AmountTypeConstant.Fixed) }, position, {
      discounts: [...discounts, discount],
    });
  }

  /**
   * Sets the price of a line. A price above the list price replaces the list price; a lower price is stored as a
   * discount.
   */
  updateLineItemPrice(cart: Cart, price: number, search: LineItemSearch): Cart {
    const { item: line, position } = findBySearch(cart.lineItems, search);
    const { priceTaxExclusive: prices } = line;
    const newPrice = this.removeTax(cart, line, price);
    const listPrice = cart.priceMode === SaleTypeConstant.Retail ? prices.retail : prices.wholesale;

    if (newPrice > listPrice) {
      return this.updateLineItem(cart, position, {
        priceTaxExclusive: { ...prices, base: newPrice },
        discounts: withoutProductDiscounts(line.discounts),
      });
    }
    const rate = prices.base === 0 ? 0 : this.subtract(1, this.divide(newPrice, prices.base));
    return this.updateLineItemDiscount(cart, rate, AmountTypeConstant.Percentage, { index: position });
  }

  /**
   * Sets the discount on the whole invoice and removes the discounts that the cashier gave on lines, because a cashier
   * can't give both.
   */
  updateInvoiceDiscount(cart: Cart, amount: number, amountType: AmountTypeConstant): Cart {
    const { subtotal, subtotalWithTax } = cart.amountSummary;
    const isExclusive = cart.taxMode === TaxTypeConstant.Exclusive;
    // If the cart is empty, a fixed discount is divided by 0 here, so its rate is infinite. `calculateCart` then sets
    // the rate to 0.
    const rate =
      amountType === AmountTypeConstant.Fixed
        ? this.divide(amount, isExclusive ? subtotal : subtotalWithTax)
        : amount;
    const unitAmount = isExclusive ? amount : this.multiply(rate, subtotal);

    return this.calculateCart({
      ...cart,
      discount: {
        rate,
        unitAmount,
        total: unitAmount,
        name: '',
        amountType,
        type: DiscountTypeConstant.Invoice,
      },
      lineItems: cart.lineItems.map((line) => ({
        ...line,
        discounts: withoutProductDiscounts(line.discounts),
      })),
    });
  }

  /**
   * Switches the cart between retail and wholesale prices. Every line gets its list price in the new mode. The
   * discounts that the cashier gave are kept.
   */
  updatePriceMode(cart: Cart, priceMode: PriceMode): Cart {
    const lineItems = cart.lineItems.map((line) => {
      const { retail, wholesale } = line.priceTaxExclusive;
      const base = priceMode === SaleTypeConstant.Wholesale ? wholesale : retail;
      return { ...line, priceTaxExclusive: { base, retail, wholesale, final: 0, extrasTotal: 0 } };
    });
    return this.calculateCart({ ...cart, priceMode, lineItems });
  }

  updateNote(cart: Cart, note: string): Cart {
    return copyRecord({ ...cart, note });
  }

  updateLineItem(cart: Cart, position: number, changes: Partial<CartLineItem>): Cart {
    const lineItems = cart.lineItems.map((line, i) => (i === position ? { ...line, ...changes } : line));
    return this.calculateCart({ ...cart, lineItems });
  }

  getLineItem(cart: Cart, search: LineItemSearch): CartLineItem {
    return copyRecord(findBySearch(cart.lineItems, search).item);
  }

  getLineItems(cart: Cart): readonly CartLineItem[] {
    return copyRecord(cart.lineItems);
  }

  getSerials(cart: Cart, search: LineItemSearch): readonly TrackDetail[] {
    return this.getLineItem(cart, search).trackDetails;
  }

  getLineItemIndex(lines: readonly Searchable[], search: LineItemSearch): number {
    return findBySearch(lines, search).position;
  }

  /**
   * Marks the serial numbers in `serials` as sold. Returns a copy of `trackDetails` in which these serial numbers have
   * the quantity 1, and all others have 0. If `keepChosen` is true, serial numbers that were marked before keep the
   * quantity 1. Throws an error if a number in `serials` isn't in `trackDetails`.
   */
  getSerialTrackDetails(
    trackDetails: readonly TrackDetail[],
    serials: readonly string[],
    keepChosen = false,
  ): TrackDetail[] {
    const chosen = keepChosen ? trackDetails.filter(({ quantity }) => quantity > 0) : [];
    const wanted = new Set([...serials, ...chosen.map(({ trackNo }) => trackNo)]);

    const known = new Set(trackDetails.map(({ trackNo }) => trackNo));
    for (const serial of wanted) {
      if (!known.has(serial)) throw new InvalidSerialNumberError(serial);
    }
    return trackDetails.map((track) => ({ ...track, quantity: wanted.has(track.trackNo) ? 1 : 0 }));
  }

  /**
   * Decides how many of the sold units come from each batch. Uses up each batch before it starts the next. If there
   * isn't enough stock, the last batch also gets the remaining units. The number of sold units is `quantity` plus
   * `extraQuantity`, for example 2 new units and 3 that are already in the cart.
   */
  getBatchTrackDetails(batches: readonly TrackDetail[], quantity: number, extraQuantity = 0): TrackDetail[] {
    let remaining = quantity + extraQuantity;
    return batches.map((batch, position) => {
      const isLast = position === batches.length - 1;
      const taken = isLast ? remaining : Math.min(batch.availableQuantity, remaining);
      remaining -= taken;
      return { ...batch, quantity: taken };
    });
  }

  /**
   * Returns how many single units are sold. For a pack, the units inside are counted: two packs of six units make
   * twelve.
   */
  countContent({ type, packs }: Pick<CartLineItem, 'type' | 'packs'>, quantity: number): number {
    return type === VariantTypesConstant.Package ? this.multiply(quantity, packs[0]?.rate ?? 1) : quantity;
  }

  /**
   * Merges the lines of a return that belong to the same line of the original sale, and adds up their quantities and
   * amounts.
   */
  getMergedLineItems(cart: Cart): CartLineItem[] {
    const byId = new Map<string, CartLineItem>();
    for (const line of this.getLineItems(cart)) {
      const first = byId.get(line.id);
      byId.set(line.id, first ? this.mergeLineItems(first, line) : line);
    }
    // Sort the lines by ID: numeric IDs first, in ascending order, then all others. The product returns that the back
    // end has already stored have the same order. `fromEntries` does the sorting, because JavaScript always lists the
    // keys of an object in this order.
    return Object.values(Object.fromEntries(byId));
  }

  private mergeLineItems(first: CartLineItem, later: CartLineItem): CartLineItem {
    let merged = this.mergeLineItemBasicQuantities(first, later);
    merged = this.mergeTaxLines(merged, later);
    merged = this.mergeTrackDetails(merged, later);
    return this.mergeDiscounts(merged, later);
  }

  mergeLineItemBasicQuantities(first: CartLineItem, later: CartLineItem): CartLineItem {
    return {
      ...first,
      quantity: this.add(first.quantity, later.quantity),
      total: this.add(first.total, later.total),
      subtotal: this.add(first.subtotal, later.subtotal),
      totalWithoutTax: this.add(first.totalWithoutTax, later.totalWithoutTax),
      subtotalWithTax: this.add(first.subtotalWithTax, later.subtotalWithTax),
      totalTax: this.add(first.totalTax, later.totalTax),
      totalDiscount: this.add(first.totalDiscount, later.totalDiscount),
      tax: { ...first.tax, total: this.add(first.tax.total, later.tax.total) },
      priceTaxExclusive: lowerFinalPrice(first.priceTaxExclusive, later.priceTaxExclusive),
      priceTaxInclusive: lowerFinalPrice(first.priceTaxInclusive, later.priceTaxInclusive),
    };
  }

  mergeTaxLines(first: CartLineItem, later: CartLineItem): CartLineItem {
    const taxLines = first.tax.taxLines.map((taxLine) => {
      const same = later.tax.taxLines.find(({ id }) => id === taxLine.id);
      return { ...taxLine, total: this.add(taxLine.total, same?.total) };
    });
    return { ...first, tax: { ...first.tax, taxLines } };
  }

  mergeTrackDetails(first: CartLineItem, later: CartLineItem): CartLineItem {
    if (later.trackType !== TrackTypeConstant.Serial) return first;

    const trackDetails = first.trackDetails.map((track) => {
      const same = later.trackDetails.find(({ trackNo }) => trackNo === track.trackNo);
      return { ...track, quantity: this.add(track.quantity, same?.quantity) };
    });
    return { ...first, trackDetails };
  }

  mergeDiscounts(first: CartLineItem, later: CartLineItem): CartLineItem {
    const discounts = first.discounts.map((discount) => {
      const same = later.discounts.find(({ type }) => type === discount.type);
      return { ...discount, total: this.add(discount.total, same?.total) };
    });
    return { ...first, discounts };
  }

  /**
   * Removes the tax from an amount that the cashier typed. If typed amounts don't include tax in this cart, the amount
   * stays the same.
   */
  private removeTax(cart: Cart, line: CartLineItem, amount: number): number {
    return cart.taxMode === TaxTypeConstant.Exclusive
      ? amount
      : this.calculateTaxExclusiveFromTaxInclusive(amount, line.tax.rate);
  }
}

type Searchable = Pick<CartLineItem | CartLineItemExtra, 'id' | 'variantId' | 'sku'>;

/**
 * Finds an item by its position `index`. If there is no item at this position, returns the first item that matches any
 * of the other search keys.
 */
function findBySearch<T extends Searchable>(
  items: readonly T[],
  search: LineItemSearch,
): { item: T; position: number } {
  const { index = -1, id, variantId, sku } = search;
  const indexed = items[index];
  if (indexed) return { item: indexed, position: index };
  if (!id && !variantId && !sku) throw new InvalidSearchParameters(search);

  for (const [position, item] of items.entries()) {
    if ((id && item.id === id) || (variantId && item.variantId === variantId) || (sku && item.sku === sku)) {
      return { item, position };
    }
  }
  throw new ProductNotFoundInCart(search);
}

function withoutProductDiscounts(discounts: readonly CartDiscount[]): CartDiscount[] {
  return discounts.filter(({ type }) => type !== DiscountTypeConstant.Product);
}

/**
 * Returns the new quantity of a line after its serial numbers or batches have changed: the sum of their quantities. A
 * pack keeps its quantity, because its serial numbers and batches belong to the products inside.
 */
function quantityFromTracks(
  { type }: CartLineItem,
  trackDetails: readonly TrackDetail[],
  packages: number,
): number {
  return type === VariantTypesConstant.Package
    ? packages
    : trackDetails.reduce((sum, { quantity }) => sum + quantity, 0);
}

function lowerFinalPrice(first: LinePrices, later: LinePrices): LinePrices {
  return { ...first, final: Math.min(first.final, later.final) };
}
