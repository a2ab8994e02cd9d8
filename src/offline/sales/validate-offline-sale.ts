/*
 * Checks an invoice made on the device for its payment, its extras and its stock, and reports a
 * violation only by throwing. One setting decides whether negative quantities and the stock are
 * checked at all. The payment comes first, then each line by itself, and last the stock, which
 * needs the sums over all lines. Nothing is changed, so the caller may go on with the same invoice
 * if the call returns.
 */
import { smallestDebt } from '../../calc/service-common/pos-invoice/payable-invoice';
import { PosSettingKey, SETTING_VALUE_OFF } from '../../core/app-constants';
import { PrecisionMath } from '../../core/money/precision-math';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { ProductVariant, RelatedVariant } from '../catalogue/variants/variant-types';

/** What is checked of an invoice that was made on the device. */
export interface OfflineSale {
  readonly customerId?: number | null;
  readonly totalTaxInclusive: number;
  readonly payments: readonly { readonly amount: number }[];
  readonly VariantToInvoices: readonly OfflineSaleLine[];
}

export interface OfflineSaleLine {
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /**
   * If this is missing, the stock check has nothing to compare with and lets the product pass.
   */
  readonly availableLocationQuantity?: number;
  readonly VariantToInvoiceExtras?: readonly { readonly extraId: number }[];
  readonly CompositeVariantToInvoiceParts?: readonly {
    readonly sku: string;
    /** amount in one composite */
    readonly rate: number;
    readonly availableLocationQuantity?: number;
  }[];
}

/** The back end's own checks, for a sale that it will see only later. Throws at the first broken rule. */
export function validateOfflineSale(
  invoice: OfflineSale,
  variants: readonly ProductVariant[],
  posSettings: readonly PosSetting[],
): void {
  const staysWithinStock =
    settingValueOf(posSettings, PosSettingKey.SellOnQuantityLtZero) === SETTING_VALUE_OFF;

  checkPayment(invoice);
  for (const line of invoice.VariantToInvoices) {
    checkExtras(line, variantOf(line.sku, variants));
    // This must run before `checkStock`. Otherwise a line with -3 would offset another with 5, and
    // only 2 would be compared with the stock.
    if (staysWithinStock && line.quantity < 0) {
      throw new Error(`Product '${line.name}' can't sell with negative quantity.`);
    }
  }
  if (staysWithinStock) checkStock(invoice.VariantToInvoices, variants);
}

/** Only a known customer can owe something. */
function checkPayment({ customerId, payments, totalTaxInclusive }: OfflineSale): void {
  const paid = payments.reduce((sum, { amount }) => PrecisionMath.add(sum, amount), 0);
  // Without payments, the whole total counts as unpaid. A total of 20 with payments of 15 and 4
  // leaves 1, which is compared with `smallestDebt`, so a smaller remainder is accepted even
  // without a customer.
  if (!customerId && PrecisionMath.subtract(totalTaxInclusive, paid) >= smallestDebt) {
    throw new Error('You require to pay the invoice total');
  }
}

function checkExtras(line: OfflineSaleLine, variant: ProductVariant | undefined): void {
  for (const { extraId } of line.VariantToInvoiceExtras ?? []) {
    // If the product itself is unknown, no location is found either, so any extra on that line is
    // refused. An unknown product without extras passes this check.
    const location = variant?.VariantExtraLocations?.find((offered) => offered.extraId === extraId);
    if (!location) throw new Error(`extra with id '${extraId} doesn't belong to product '${line.name}'.`);

    // An offered extra without details falls back to an empty object and passes both checks below.
    const { name = '', ProductVariant: product } = location.Extra ?? {};
    if (product?.isWeightedScale) {
      throw new Error(`extra ${name} is weighted product. cannot sell weighted extra.`);
    }
    if (product?.trackType) {
      throw new Error(`extra ${name} is tracked by ${product.trackType}. cannot sell a tracked extra.`);
    }
  }
}

/**
 * The demand for one SKU, collected over the whole invoice. `variant` and `available` come from
 * its first use, and only `used` grows.
 */
interface StockUse {
  readonly variant: RelatedVariant | undefined;
  readonly available: number | undefined;
  used: number;
}

/** A variant may be sold in several lines and be a part of others: what counts is their sum. */
function checkStock(lines: readonly OfflineSaleLine[], variants: readonly ProductVariant[]): void {
  const uses = new Map<string, StockUse>();
  const use = (
    sku: string,
    quantity: number,
    available: number | undefined,
    variant: RelatedVariant | undefined,
  ) => {
    const known = uses.get(sku);
    // A later use only adds its quantity. Its own `available` is ignored, so all uses of a SKU are
    // expected to state the same stock.
    if (known) known.used = PrecisionMath.add(known.used, quantity);
    else uses.set(sku, { variant, available, used: quantity });
  };

  for (const line of lines) {
    const variant = variantOf(line.sku, variants);
    use(line.sku, line.quantity, line.availableLocationQuantity, variant);
    for (const { sku, rate, availableLocationQuantity } of line.CompositeVariantToInvoiceParts ?? []) {
      // The part is looked up in the composite's own definition, not in `variants`. If it isn't
      // found there, it has no `manageStockLevel`, and its stock isn't checked unless an earlier
      // use supplied the variant.
      const part = variant?.Product?.VariantToComposites?.find(
        ({ ProductVariant }) => ProductVariant?.sku === sku,
      );
      // Suppose 5 of a product are available. One line sells 2 of it, and another sells 2
      // composites with a rate of 2, so 2 + 4 = 6 are used and the sale is refused.
      use(sku, PrecisionMath.multiply(rate, line.quantity), availableLocationQuantity, part?.ProductVariant);
    }
  }

  // Runs only after all lines are summed. An unknown stock becomes `NaN`, and `used > NaN` is
  // false, so it never blocks a sale. Selling exactly what is available is allowed.
  for (const { variant, used, available = NaN } of uses.values()) {
    if (variant?.manageStockLevel && used > available) {
      throw new Error(`product '${variant.name}' doesn't have enough quantity.`);
    }
  }
}

function variantOf(sku: string, variants: readonly ProductVariant[]): ProductVariant | undefined {
  return variants.find((variant) => variant.sku === sku);
}
