/*
 * Builds a priced cart line from a catalogue variant and passes it to the inherited `addLineItem`,
 * which returns the cart. The price mode of the cart picks the price, and tax helpers of the base
 * class derive the tax-inclusive figures from it. Extras are mapped along with their variant but
 * start at quantity 0, so they add nothing to the amounts yet. The class declares no fields of its
 * own, and one shared instance is exported.
 */
import { SaleTypeConstant } from '../enums/common-enums';
import { CartCalculationService } from './cart-calculation-service';
import type {
  Cart,
  CartExtra,
  CartLineItem,
  CartLineItemExtra,
  CartVariant,
  LinePrices,
  PriceMode,
} from './cart-types';

/** Builds the cart of a sale from the variants in the catalogue. */
export class SellCartService extends CartCalculationService {
  /**
   * Adds a variant to the cart. A variant with extras always gets a new line, because the customer may want different
   * extras this time.
   */
  addSellLineItem(cart: Cart, variant: CartVariant, quantity = 1, serials: readonly string[] = []): Cart {
    // If several lines have this SKU, `find` returns the first one, so that is the line whose ID a
    // merge reuses.
    const existing = cart.lineItems.find(({ sku }) => sku === variant.sku);
    const merge = existing !== undefined && variant.extras.length === 0;
    // A merge keeps the ID of the line already in the cart. Otherwise a new UUID keeps lines with
    // the same SKU apart, for example two burgers with different extras.
    const id = merge ? existing.id : crypto.randomUUID();
    const line = this.mapVariantToLineItem(variant, cart.priceMode, { id, quantity });
    return this.addLineItem(cart, line, quantity, merge, serials);
  }

  /**
   * Converts a variant into a cart line. At first, amounts such as `total` are for a single unit, whatever the
   * quantity. They are corrected when the cart is calculated.
   */
  mapVariantToLineItem(
    variant: CartVariant,
    priceMode: PriceMode,
    overrides: Partial<CartLineItem> = {},
  ): CartLineItem {
    const { retailPrice: retail, wholesalePrice: wholesale } = variant;
    // Modes other than Wholesale fall back to the retail price. With retail 100 and wholesale 80,
    // a wholesale cart gets 80 as `base` and `final`, while `retail` still shows 100.
    const price = priceMode === SaleTypeConstant.Wholesale ? wholesale : retail;
    const tax = this.mapTaxToLineItemTax(variant.tax, price);
    const priceWithTax = this.getTaxInclusivePrice(tax, price);

    // The overrides are spread last, so they replace the defaults above them, including the random
    // ID and the quantity of 1. A key that is present but `undefined` replaces its default too.
    // Overriding the quantity recalculates nothing: at a price of 100 and quantity 3, `subtotal`
    // is still 100.
    return {
      id: crypto.randomUUID(),
      productId: variant.productId,
      quantity: 1,
      variantId: variant.variantId,
      sku: variant.sku,
      totalDiscount: 0,
      name: variant.name,
      productName: variant.productName,
      imageUrl: variant.imageUrl,
      availableQuantity: variant.availableQuantity,
      priceTaxExclusive: { base: price, retail, wholesale, final: price, extrasTotal: 0 },
      priceTaxInclusive: {
        base: priceWithTax,
        retail: this.getTaxInclusivePrice(tax, retail),
        wholesale: this.getTaxInclusivePrice(tax, wholesale),
        final: priceWithTax,
        extrasTotal: 0,
      },
      discounts: [],
      tax,
      totalTax: this.calculateTax(price, tax.rate),
      subtotal: price,
      totalWithoutTax: price,
      subtotalWithTax: priceWithTax,
      total: priceWithTax,
      categoryIds: variant.categoryIds,
      promotionDetails: [],
      promotions: variant.promotions,
      productType: variant.productType,
      trackType: variant.trackType,
      trackDetails: variant.trackDetails,
      type: variant.type,
      composites: variant.composites,
      packs: variant.packs,
      extras: this.mapVariantExtraToLineItemExtra(variant.extras),
      eCards: variant.eCards,
      cost: variant.cost,
      unit: variant.unit,
      manageStockLevel: variant.manageStockLevel,
      ...overrides,
    };
  }

  mapVariantExtraToLineItemExtra(extras: readonly CartExtra[]): CartLineItemExtra[] {
    // An extra without a `variantId` gets its own ID there, so a filled `variantId` doesn't prove
    // that the extra is linked to a product. Check `isPartOfOtherProduct` as well, as the offline
    // stock service does.
    return extras.map((extra) => ({
      name: extra.name,
      id: extra.id,
      rate: extra.rate,
      productId: extra.productId,
      isPartOfOtherProduct: extra.isPartOfOtherProduct,
      packs: extra.packs,
      cost: extra.cost,
      unit: extra.unit,
      availableQuantity: extra.availableQuantity,
      variantId: extra.variantId ?? extra.id,
      sku: extra.sku,
      price: extra.price,
      quantity: 0,
      totalDiscount: 0,
      priceTaxExclusive: samePrices(extra.price),
      priceTaxInclusive: samePrices(this.getTaxInclusivePrice(extra.tax, extra.price)),
      totalTax: 0,
      subtotal: 0,
      subtotalWithTax: 0,
      totalWithoutTax: 0,
      total: 0,
      discounts: [],
      tax: this.mapTaxToLineItemTax(extra.tax, 0),
      type: extra.type,
      manageStockLevel: extra.manageStockLevel,
    }));
  }
}

export const sellCartService = new SellCartService();

/**
 * An extra has a single price, so retail and wholesale carts charge the same for it. Each call
 * creates a new object, so the two price fields of an extra never share one.
 */
function samePrices(price: number): LinePrices {
  return { base: price, retail: price, wholesale: price, final: price, extrasTotal: 0 };
}
