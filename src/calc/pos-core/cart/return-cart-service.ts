import { CartCalculationService } from './cart-calculation-service';
import type {
  Cart,
  CartDiscount,
  CartLineItem,
  InvoiceVariant,
  InvoiceVariantDiscount,
  LinePrices,
} from './cart-types';

/** Builds the cart of a return from the invoice lines of the original sale. */
export class ReturnCartService extends CartCalculationService {
  /**
   * Adds returned units to the cart. `lineId` is the ID of the invoice line on which they were sold.
   *
   * The units of one invoice line can have different prices, because a promotion may apply to only some of them. If so,
   * call the method once for each price, and set `merge` to `false`, so that each price gets its own cart line.
   */
  addReturnLineItem(
    cart: Cart,
    invoiceVariant: InvoiceVariant,
    quantity = 1,
    merge = true,
    lineId = '',
    serials: readonly string[] = [],
  ): Cart {
    const existing = cart.lineItems.find(({ sku }) => sku === invoiceVariant.sku);
    const merged = merge && !invoiceVariant.meta?.extras?.length ? existing : undefined;
    const line = this.mapInvoiceVariantToLineItem(
      invoiceVariant,
      lineId || (merged?.id ?? crypto.randomUUID()),
      quantity + (merged?.quantity ?? 0),
    );
    return this.addLineItem(cart, line, quantity, merged !== undefined, serials);
  }

  /**
   * Converts a line of the invoice into a line of the return. Promotions aren't applied to a return, so `sellPrice`
   * must already be the price after any promotion. The amounts, such as `total`, stay 0 until the cart is calculated.
   */
  mapInvoiceVariantToLineItem(invoiceVariant: InvoiceVariant, id: string, quantity: number): CartLineItem {
    const { name, sku, variantId, taxConfig, sellPrice, cost, manageStockLevel, meta = {} } = invoiceVariant;
    const prices: LinePrices = {
      base: sellPrice,
      retail: sellPrice,
      wholesale: sellPrice,
      final: sellPrice,
      extrasTotal: 0,
    };
    return {
      discounts: this.mapInvoiceVariantDiscountToDiscount(invoiceVariant.discounts),
      imageUrl: '',
      promotionDetails: [],
      quantity,
      totalTax: 0,
      subtotal: 0,
      subtotalWithTax: 0,
      totalWithoutTax: 0,
      total: 0,
      totalDiscount: 0,
      variantId,
      productId: meta.productId,
      type: meta.type,
      id,
      name,
      productName: name,
      sku,
      tax: this.mapTaxToLineItemTax(taxConfig, 0),
      priceTaxExclusive: prices,
      priceTaxInclusive: prices,
      cost,
      availableQuantity: invoiceVariant.quantity,
      productType: 'simple',
      trackType: meta.trackType,
      trackDetails: meta.trackDetails ?? [],
      composites: meta.composites ?? [],
      packs: meta.packs ?? [],
      extras: meta.extras ?? [],
      eCards: [],
      unit: meta.unit ?? '',
      categoryIds: [],
      promotions: [],
      manageStockLevel,
    };
  }

  mapInvoiceVariantDiscountToDiscount(discounts?: readonly InvoiceVariantDiscount[] | null): CartDiscount[] {
    return (discounts ?? []).map(({ name, rate, amountType, type, unitAmount, total }) => ({
      name,
      rate: Number(rate),
      amountType,
      type,
      unitAmount: Number(unitAmount),
      total: Number(total),
    }));
  }
}

export const returnCartService = new ReturnCartService();
