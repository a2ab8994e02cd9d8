import { CalculationService } from '../../pos-core/calculation/calculation-service';
import { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import { compositeStock, priceOfParts, trackedQuantity, withoutTax } from '../product/product-arithmetic';
import type { PriceField, ProductVariant } from '../product/product-variant';
import type { VariantToInvoice, VariantToInvoiceExtra } from './invoice-row';

/**
 * Says whether the merchant enters prices and costs with tax. The back end sends either `sellTaxation` and
 * `costTaxation`, or `sellTaxStatus` and `costTaxStatus`. Both pairs mean the same.
 */
export interface TaxConfiguration {
  readonly sellTaxation?: string;
  readonly costTaxation?: string;
  readonly sellTaxStatus?: string;
  readonly costTaxStatus?: string;
}

interface LinePrices {
  /** The unit price after promotion and discount. */
  readonly price?: number;
  /** The unit price before promotion and discount. */
  readonly initPrice?: number;
}

export interface PricedLine extends LinePrices {
  readonly quantity: number;
  readonly discountPercentage?: number | null;
  readonly promotion?: unknown;
  readonly promotionQuantity?: number | null;
}

type PricedRow = Pick<VariantToInvoice, 'totalExclusive' | 'taxAmount'> & {
  readonly VariantToInvoiceExtras?: readonly PricedExtra[];
};
type PricedExtra = Pick<
  VariantToInvoiceExtra,
  'price' | 'quantity' | 'taxAmount' | 'totalExclusive' | 'taxAfterDiscount'
>;

/**
 * Calculates prices, tax, discounts and stock for invoices. The app and the back end both use this class, so that they
 * get the same results. `taxRate` and `discountRate` are fractions, such as 0.15 for 15 %.
 */
export class PosInvoiceCalculationService extends CalculationService {
  calculateSubtotalTaxExclusive(rows: readonly PricedRow[] = []): number {
    const lines = this.sum(rows, ({ totalExclusive }) => totalExclusive);
    return this.add(lines, this.calculateExtrasExclusivePrice(rows));
  }

  calculateTotalTax(rows: readonly PricedRow[] = []): number {
    return this.add(
      this.sum(rows, ({ taxAmount }) => taxAmount),
      this.calculateExtrasTotalTaxes(rows),
    );
  }

  calculateExtrasExclusivePrice(rows: readonly PricedRow[] = []): number {
    return this.sum(
      extrasOf(rows),
      ({ totalExclusive, quantity, price }) => totalExclusive ?? this.multiply(quantity, price),
    );
  }

  calculateExtrasTotalTaxes(rows: readonly PricedRow[] = []): number {
    return this.sum(extrasOf(rows), ({ quantity, taxAfterDiscount, taxAmount }) =>
      this.multiply(quantity, taxAfterDiscount ?? taxAmount),
    );
  }

  /** Returns the selling price of one unit without tax. Despite the name, this isn't the merchant's cost. */
  calculateProductCostExclusive(
    taxation: string,
    line: LinePrices,
    taxRate: number,
    field: keyof LinePrices = 'price',
  ): number {
    return this.calculateExclusiveExtraPrice(taxation, line[field] ?? 0, taxRate);
  }

  /** Returns the selling price of one unit with tax. Despite the name, this isn't the merchant's cost. */
  calculateProductCostInclusive(
    taxation: string,
    line: LinePrices,
    taxRate: number,
    field: keyof LinePrices = 'price',
  ): number {
    const price = line[field] ?? 0;
    return taxation === TaxTypeConstant.Exclusive ? this.multiply(price, this.add(1, taxRate)) : price;
  }

  calculateProductTotalExclusive(
    taxation: string,
    line: PricedLine,
    taxRate: number,
    discountRate = 0,
  ): number {
    return this.lineTotal(line, discountRate, (field) =>
      this.calculateProductCostExclusive(taxation, line, taxRate, field),
    );
  }

  calculateProductTotalInclusive(
    taxation: string,
    line: PricedLine,
    taxRate: number,
    discountRate = 0,
  ): number {
    return this.lineTotal(line, discountRate, (field) =>
      this.calculateProductCostInclusive(taxation, line, taxRate, field),
    );
  }

  calculateExclusiveExtraPrice(taxation: string, price: number, taxRate: number): number {
    return taxation === TaxTypeConstant.Exclusive ? price : this.divide(price, this.add(1, taxRate));
  }

  /**
   * Returns the invoice discount as a fraction, such as 0.1 for 10 %. The result is at most 1, so that no total becomes
   * negative.
   */
  calculateDiscountRateForProduct(
    subtotal = 0,
    totalTax = 0,
    taxation?: string,
    amount = 0,
    discountType?: string | null,
  ): number {
    if (!(amount > 0)) return 0;
    if (discountType === 'percentage') return Math.min(1, this.divide(amount, 100));
    if (discountType !== 'fixed') return 0;
    const base = taxation === TaxTypeConstant.Exclusive ? subtotal : this.add(subtotal, totalTax);
    return base > 0 ? Math.min(1, this.divide(amount, base)) : 0;
  }

  calculateCompositePrice(variant: ProductVariant, field: PriceField = 'retailPrice'): number {
    return priceOfParts(
      (variant.children ?? []).map((part) => ({
        price: this.calculateVariantPrice(part, field),
        rate: compositeRate(part),
      })),
    );
  }

  calculateVariantPrice(variant: ProductVariant, field: PriceField = 'retailPrice'): number {
    if (variant.type === 'composite') return this.calculateCompositePrice(variant, field);
    return Number(variant.ProductVariantToStockLocations?.[0]?.[field] ?? 0);
  }

  getTaxConfig(configuration: TaxConfiguration, field: PriceField = 'retailPrice'): string | undefined {
    return field === 'cost'
      ? (configuration.costTaxation ?? configuration.costTaxStatus)
      : (configuration.sellTaxation ?? configuration.sellTaxStatus);
  }

  calculateExclusivePrice(
    variant: ProductVariant,
    configuration: TaxConfiguration,
    field: PriceField = 'retailPrice',
  ): number {
    return this.calculateExclusive(this.calculateVariantPrice(variant, field), variant, configuration, field);
  }

  calculateExclusive(
    price: number,
    variant: ProductVariant,
    configuration: TaxConfiguration,
    field: PriceField = 'retailPrice',
  ): number {
    if (this.getTaxConfig(configuration, field) !== TaxTypeConstant.Inclusive) return price;
    return withoutTax(price, variant.ProductVariantToStockLocations?.[0]?.Tax?.rate);
  }

  /**
   * Returns how many units of the variant can be sold. For packs and composite products, this depends on the stock of
   * the products inside. For an ordinary product whose stock isn't tracked, the result is `Infinity` if
   * `unmanagedAsUnlimited` is `true`, and 0 otherwise.
   */
  getVariantQuantity(variant: ProductVariant, unmanagedAsUnlimited = false): number | undefined {
    if (!variant.ProductVariantToStockLocations?.length) return 0;
    if (variant.type === 'composite') return this.calculateMaxToSell(variant.children ?? []);
    if (variant.type === 'package') return this.packageQuantity(variant);
    return this.getAvailableLocationQuantity(variant, unmanagedAsUnlimited);
  }

  calculateMaxToSell(parts: readonly ProductVariant[]): number {
    return compositeStock(
      parts.flatMap((part) => {
        const quantity = this.getVariantQuantity(part, true);
        return quantity === undefined ? [] : { quantity, rate: compositeRate(part) };
      }),
    );
  }

  getAvailableLocationQuantity(
    variant: ProductVariant | null | undefined,
    unmanagedAsUnlimited = false,
  ): number | undefined {
    if (!variant) return 0;
    if (!variant.manageStockLevel) return unmanagedAsUnlimited ? Infinity : 0;
    const row = variant.ProductVariantToStockLocations?.[0];
    return variant.trackType && row?.VariantToTracks ? trackedQuantity(row.VariantToTracks) : row?.quantity;
  }

  getExtrasTotalPrice(
    extras: readonly { readonly price: number; readonly quantity: number }[] | null = [],
  ): number | undefined {
    return extras?.reduce((total, { price, quantity }) => total + price * quantity, 0);
  }

  /**
   * Returns the total of a line. Units with a promotion cost `price`, and the others cost `initPrice`, the price before
   * the promotion. If the cashier has given the line a discount, there is no promotion, and all units cost `price`.
   */
  private lineTotal(
    line: PricedLine,
    discountRate: number,
    unitPrice: (field: keyof LinePrices) => number,
  ): number {
    const price = unitPrice('price');
    const ordinaryPrice = line.discountPercentage ? price : unitPrice('initPrice') || price;
    const promoted = line.promotion ? promotedQuantity(line) : 0;
    const total = this.add(
      this.multiply(price, promoted),
      this.multiply(ordinaryPrice, line.quantity - promoted),
    );
    return this.multiply(this.subtract(1, discountRate), total);
  }

  /** Returns how many packs can be sold. A pack has no stock of its own, so the stock of its content counts. */
  private packageQuantity({ children, VariantToPackages }: ProductVariant): number {
    const unit = children?.[0] ?? VariantToPackages?.[0]?.ProductVariant;
    const link = VariantToPackages?.[0] ?? unit?.VariantToPackages?.[0];
    return unit && link ? this.divide(this.getVariantQuantity(unit), link.rate) : 0;
  }

  private sum<T>(items: readonly T[], amountOf: (item: T) => number): number {
    return items.reduce((total, item) => this.add(total, amountOf(item)), 0);
  }
}

export const posInvoiceCalculationService = new PosInvoiceCalculationService(8);

/**
 * Returns how many units of a line get its promotion. If `promotionQuantity` isn't set, the promotion applies to all
 * units.
 */
export function promotedQuantity(line: {
  readonly quantity: number;
  readonly promotionQuantity?: number | null;
}): number {
  return Math.min(line.promotionQuantity || line.quantity, line.quantity);
}

/** Returns how many units of this part are needed for one composite product. */
export function compositeRate(part: ProductVariant): number {
  return part.VariantToComposites?.[0]?.rate || 1;
}

function extrasOf(rows: readonly PricedRow[]): readonly PricedExtra[] {
  return rows.flatMap(({ VariantToInvoiceExtras }) => VariantToInvoiceExtras ?? []);
}
