import { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import { BadRequestException, PriceLessThanCost } from '../errors/base-error';
import type { ExtraLocation, ProductVariant } from '../product/product-variant';
import type { VariantToInvoice } from './invoice-row';
import { smallestDebt } from './payable-invoice';
import type { PosInvoice } from './pos-invoice';
import {
  posInvoiceCalculationService as money,
  type TaxConfiguration,
} from './pos-invoice-calculation-service';
import type { LegacySaleInvoicePayload } from './sale-request';
import type { UsedVariant } from './used-variants';

export interface PosSetting {
  readonly settingName: string;
  readonly settingValue: string | null;
}

type Register = { readonly status?: string } | null | undefined;
type StockLocation = { readonly isActive?: boolean } | null | undefined;
type User = { readonly schemaName?: string } | null | undefined;
type Request = Pick<LegacySaleInvoicePayload, 'taxation' | 'products' | 'sellType' | 'payments'> & {
  readonly customerId?: number | null;
  readonly userId?: number | null;
};
type Invoice = Pick<PosInvoice, 'customerId' | 'totalTaxInclusive' | 'VariantToInvoices'> & {
  readonly PayableInvoice?: { readonly discountAmount?: number };
};

/** Decides whether a sale may be stored. Throws an error for the first broken rule, and never changes the sale. */
export class PosInvoiceValidationService {
  validateSalePosInvoice(
    register: Register,
    request: Request,
    variants: readonly ProductVariant[],
    stockLocation: StockLocation,
    posSettings: readonly PosSetting[],
    user: User,
    customer: object | null | undefined,
    invoice: Invoice,
    schemaName: string,
    usedVariants: readonly UsedVariant[],
    taxConfiguration: TaxConfiguration,
  ): void {
    this.validatePosInvoice(register, request, variants, stockLocation, user, customer, schemaName);

    // The shop can forbid sales below cost, and sales of more units than are in stock. A setting with the value "0"
    // means "forbidden". A missing setting means "allowed".
    const isForbidden = (name: string) => this.getPOSSettingValue(posSettings, name) === '0';
    if (isForbidden('sell.on.price.lt.cost')) {
      if (request.sellType === 'Retail') checkPrices(request, variants, taxConfiguration);
      if ((invoice.PayableInvoice?.discountAmount ?? 0) > 0) {
        checkDiscountedPrices(invoice.VariantToInvoices, variants, taxConfiguration);
      }
    }
    if (isForbidden('sell.on.quantity.lt.zero')) checkStock(usedVariants, invoice.VariantToInvoices);
    checkPayment(request, invoice);
    for (const row of invoice.VariantToInvoices) {
      const variant = findVariant(variants, row.sku);
      this.validateTrackedVariant(row);
      this.validateExtras(row, variant.VariantExtraLocations);
      checkECards(row, variant);
    }
  }

  /**
   * Checks that the register is open, that the location is active, and that the user, the customer and all products
   * exist.
   */
  validatePosInvoice(
    register: Register,
    request: Request,
    variants: readonly ProductVariant[],
    stockLocation: StockLocation,
    user: User,
    customer: object | null | undefined,
    schemaName: string,
    skipProductLookup = false,
  ): void {
    if (!register) throw new BadRequestException('register not found');
    if (register.status !== 'Opened') throw new BadRequestException('register is not opened');
    const taxations: string[] = [TaxTypeConstant.Exclusive, TaxTypeConstant.Inclusive];
    if (!taxations.includes(request.taxation)) {
      throw new BadRequestException(`taxation is not valid. valid values: ${taxations.join(',')}`);
    }
    if (request.customerId && !customer) throw new BadRequestException('customer not found');
    if (!request.userId) throw new BadRequestException('userId is not provided');
    if (user?.schemaName !== schemaName) throw new BadRequestException('invalid userId.');
    if (request.products.length === 0) throw new BadRequestException('products can not be empty.');
    if (!skipProductLookup) for (const { sku } of request.products) findVariant(variants, sku);
    if (stockLocation && !stockLocation.isActive) {
      throw new BadRequestException('Stock location is not active');
    }
  }

  getPOSSettingValue(settings: readonly PosSetting[], name: string): string | null | undefined {
    return settings.find(({ settingName }) => settingName === name)?.settingValue;
  }

  /**
   * Throws an error if the serial numbers or batches of an invoice row are wrong. Each unit needs its own serial
   * number, even inside a pack. Batches only have to exist at the location; this method doesn't check their quantities.
   */
  validateTrackedVariant(row: VariantToInvoice): void {
    if (!row.trackType) return;
    // Count a serial number or batch only once, even if it was scanned twice.
    const tracks = row.VariantToInvoiceTracks.filter(
      ({ trackNo }, position, all) => all.findIndex((track) => track.trackNo === trackNo) === position,
    );
    const unknown = tracks.filter(({ variantToTrackId }) => !variantToTrackId).map(({ trackNo }) => trackNo);

    if (row.trackType === 'serial') {
      if (tracks.length !== trackedUnits(row)) {
        throw new BadRequestException("entered serials don't match the number of sold products.");
      }
      if (unknown.length > 0) {
        throw new BadRequestException(
          `serials [${unknown.join(',')}] are not associated with sku '${row.sku}'.`,
        );
      }
    } else if (unknown.length > 0) {
      throw new BadRequestException(
        `batch numbers [${unknown.join(',')}] are not found for product '${row.sku}'.`,
      );
    }
  }

  validateExtras(row: VariantToInvoice, extraLocations: readonly ExtraLocation[] = []): void {
    for (const { extraId } of row.VariantToInvoiceExtras) {
      const location = extraLocations.find((offered) => offered.extraId === extraId);
      if (!location) {
        throw new BadRequestException(`extra with id '${extraId} doesn't belong to product '${row.name}'.`);
      }
      const name = location.name ?? location.Extra?.name;
      const { isWeightedScale, trackType } = location.Extra?.ProductVariant ?? {};
      if (isWeightedScale) {
        throw new BadRequestException(`extra ${name} is weighted product. cannot sell weighted extra.`);
      }
      if (trackType) {
        throw new BadRequestException(
          `extra ${name} is tracked by ${trackType}. cannot sell a tracked extra.`,
        );
      }
    }
  }
}

export const posInvoiceValidationService = new PosInvoiceValidationService();

function checkPrices(
  { products }: Request,
  variants: readonly ProductVariant[],
  configuration: TaxConfiguration,
): void {
  for (const { sku, price } of products) {
    const variant = findVariant(variants, sku);
    checkAgainstCost(money.calculateExclusive(price, variant, configuration), variant, configuration);
  }
}

/**
 * Checks that no price is below cost after the invoice discount. Products that are free because of a promotion are
 * allowed.
 */
function checkDiscountedPrices(
  rows: readonly VariantToInvoice[],
  variants: readonly ProductVariant[],
  configuration: TaxConfiguration,
): void {
  for (const { sku, costExclusive, promotion } of rows) {
    if (promotion?.discountType === 'free_product') continue;
    checkAgainstCost(costExclusive, findVariant(variants, sku), configuration);
  }
}

/** Throws an error if the variant costs the merchant more than `price`. Neither amount includes tax. */
function checkAgainstCost(price: number, variant: ProductVariant, configuration: TaxConfiguration): void {
  if (price >= money.calculateExclusivePrice(variant, configuration, 'cost')) return;
  const name = variant.name || variant.Product?.name;
  throw new PriceLessThanCost(`You can’t sell '${name}'. it has cost > price in the location.`);
}

function checkStock(used: readonly UsedVariant[], rows: readonly VariantToInvoice[]): void {
  for (const variant of used) {
    const available =
      variant.Product?.type === 'ecard'
        ? rows.find(({ sku }) => sku === variant.sku)?.availableLocationQuantity
        : money.getVariantQuantity(variant);
    if (variant.manageStockLevel && (variant.requiredQuantity ?? 0) > (available ?? 0)) {
      refuseQuantity(variant);
    }
  }
}

/** Refuses a sale that isn't fully paid, unless the cashier selected a customer, who can pay the rest later. */
function checkPayment({ payments = [] }: Request, { customerId, totalTaxInclusive }: Invoice): void {
  const paid = payments.reduce((sum, { amount }) => money.add(sum, amount), 0);
  if (!customerId && money.subtract(totalTaxInclusive, paid) >= smallestDebt) {
    throw new BadRequestException('you require to pay the invoice total.');
  }
}

function checkECards({ quantity, VariantToInvoiceEcards }: VariantToInvoice, variant: ProductVariant): void {
  if (variant.Product?.type !== 'ecard') return;
  if (quantity <= 0 || quantity !== VariantToInvoiceEcards.length) refuseQuantity(variant);
}

function refuseQuantity({ name, sku }: ProductVariant): never {
  // Throw a plain object instead of an `Error`. Callers send it as JSON, and the JSON of an `Error` lacks the message.
  // eslint-disable-next-line @typescript-eslint/only-throw-error
  throw { message: `product '${name}' with sku: '${sku}' doesn't have enough quantity.`, status: 409 };
}

function trackedUnits({ type, quantity, VariantToInvoicePacks }: VariantToInvoice): number {
  return type === 'package' ? money.multiply(VariantToInvoicePacks[0]?.rate ?? 1, quantity) : quantity;
}

function findVariant(variants: readonly ProductVariant[], wanted: string): ProductVariant {
  const variant = variants.find(({ sku }) => sku === wanted);
  if (!variant) throw new BadRequestException(`product with sku: ${wanted} is not found`);
  return variant;
}
