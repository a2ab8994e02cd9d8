import { smallestDebt } from '../../calc/service-common/pos-invoice/payable-invoice';
import { PosSettingKey, SETTING_VALUE_OFF } from '../../core/app-constants';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { ProductVariant, RelatedVariant } from '../../products/variant-types';
import { shortageText } from '../../sale/cart/checks/shortage-text';

/** The fields of an offline invoice that `validateOfflineSale` checks. */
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
  readonly availableLocationQuantity?: number;
  readonly VariantToInvoiceExtras?: readonly { readonly extraId: number }[];
  readonly CompositeVariantToInvoiceParts?: readonly {
    readonly sku: string;
    /** How many units of this part are in one composite product. */
    readonly rate: number;
    readonly availableLocationQuantity?: number;
  }[];
}

/**
 * Thrown if a sale can't be made while the app is offline. `message` is a translation key. `values` fills the
 * placeholders in the translation.
 */
export class OfflineRefusal extends Error {
  override readonly name = 'OfflineRefusal';

  constructor(
    text: string,
    readonly values?: Readonly<Record<string, string | number>>,
  ) {
    super(text);
  }
}

/**
 * Checks whether the back end will accept an offline sale. The device has to check this itself, because the back end
 * only gets the sale after the customer has left. Throws an `OfflineRefusal` if the sale can't be made.
 */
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
    if (staysWithinStock && line.quantity < 0) {
      throw new OfflineRefusal('cant_sell_quantity', { quantity: line.quantity });
    }
  }
  if (staysWithinStock) checkStock(invoice.VariantToInvoices, variants);
}

/**
 * Throws an error if a part of the total is unpaid and no customer is selected. The shop has to know who owes the
 * money.
 */
function checkPayment({ customerId, payments, totalTaxInclusive }: OfflineSale): void {
  const paid = sumOf(payments.map(({ amount }) => amount));
  if (!customerId && PrecisionMath.subtract(totalTaxInclusive, paid) >= smallestDebt) {
    throw new OfflineRefusal('You require to pay the invoice total');
  }
}

function checkExtras(line: OfflineSaleLine, variant: ProductVariant | undefined): void {
  for (const { extraId } of line.VariantToInvoiceExtras ?? []) {
    const location = variant?.VariantExtraLocations?.find((offered) => offered.extraId === extraId);
    if (!location)
      throw new OfflineRefusal(
        '{{name}} has an extra that this branch doesn’t offer. Remove the extra to go on.',
        { name: line.name },
      );

    const { name = '', ProductVariant: product } = location.Extra ?? {};
    if (product?.isWeightedScale || product?.trackType)
      throw new OfflineRefusal('{{name}} can’t be sold as an extra', { name });
  }
}

interface StockUse {
  readonly variant: RelatedVariant | undefined;
  readonly available: number | undefined;
  used: number;
}

/**
 * Throws an error if the register's location has too few units of a variant. The same variant can be in several lines
 * and in composite products, so the function first adds up all sold units of each variant.
 */
function checkStock(lines: readonly OfflineSaleLine[], variants: readonly ProductVariant[]): void {
  const uses = new Map<string, StockUse>();
  const use = (
    sku: string,
    quantity: number,
    available: number | undefined,
    variant: RelatedVariant | undefined,
  ) => {
    const known = uses.get(sku);
    if (known) known.used = PrecisionMath.add(known.used, quantity);
    else uses.set(sku, { variant, available, used: quantity });
  };

  for (const line of lines) {
    const variant = variantOf(line.sku, variants);
    use(line.sku, line.quantity, line.availableLocationQuantity, variant);
    for (const { sku, rate, availableLocationQuantity } of line.CompositeVariantToInvoiceParts ?? []) {
      const part = variant?.Product?.VariantToComposites?.find(
        ({ ProductVariant }) => ProductVariant?.sku === sku,
      );
      use(sku, PrecisionMath.multiply(rate, line.quantity), availableLocationQuantity, part?.ProductVariant);
    }
  }

  for (const { variant, used, available = NaN } of uses.values()) {
    if (variant?.manageStockLevel && used > available) {
      throw new OfflineRefusal(...shortageText(variant.name, available));
    }
  }
}

function variantOf(sku: string, variants: readonly ProductVariant[]): ProductVariant | undefined {
  return variants.find((variant) => variant.sku === sku);
}
