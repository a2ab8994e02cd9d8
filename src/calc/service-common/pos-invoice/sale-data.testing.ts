/*
 * Builds sales for tests from defaults that a test can override field by field. `variantOf`,
 * `stockRow`, `lineOf` and `requestOf` create the input, which `rowsOf` and `invoiceOf` pass
 * through the real mapping and invoice code. `exampleRequest` turns a short description of a sale
 * into variants and a request that match by `sku`. Validation isn't part of this path, so a test
 * has to call it separately.
 */
import type { ProductVariant, Tax } from '../product/product-variant';
import { createPosInvoice } from './create-pos-invoice';
import type { ExampleSale } from './example-sales.testing';
import { mapVariantToInvoicesForSellPos } from './map-sale-lines';
import type { PosInvoice } from './pos-invoice';
import type { LegacySaleInvoicePayload, LegacySaleProduct } from './sale-request';

/**
 * `stockRow` refers to this tax by its ID and also includes the object itself.
 */
export const vat: Tax = { id: 1, rate: 15, name: 'VAT' };
const zeroRate: Tax = { id: 2, rate: 0, name: 'Zero rate' };
export const taxes = [vat, zeroRate];

/** Creates a variant with 10 units in stock and a cost of 8 for each unit. */
export function variantOf(sku: string, fields: Partial<ProductVariant> = {}): ProductVariant {
  // The ID is calculated from the `sku`, so the `sku` has to be numeric: "7" gives 7, but "A7"
  // gives `NaN`.
  return {
    id: Number(sku),
    sku,
    name: `Product ${sku}`,
    type: 'child',
    manageStockLevel: true,
    Product: { type: 'simple' },
    ProductVariantToStockLocations: [stockRow()],
    ...fields,
  };
}

export function stockRow(fields = {}) {
  // Overrides replace single fields, so a new `taxId` leaves `Tax` unchanged.
  return { id: 1, stockLocationId: 1, quantity: 10, cost: 8, taxId: 1, Tax: vat, ...fields };
}

export function lineOf(sku: string, fields: Partial<LegacySaleProduct> = {}): LegacySaleProduct {
  return { sku, name: `Product ${sku}`, quantity: 1, price: 100, ...fields };
}

export function requestOf(
  products: readonly LegacySaleProduct[],
  fields: Partial<LegacySaleInvoicePayload> = {},
): LegacySaleInvoicePayload {
  // By default there is neither a customer nor a payment, and prices don't include tax.
  return { registerId: 3, userId: 1, taxation: 'Exclusive', sellType: 'Retail', products, ...fields };
}

export function rowsOf(request: LegacySaleInvoicePayload, variants: readonly ProductVariant[]) {
  // The invoice discount is needed already at this step, because the rows hold prices after this
  // discount. A missing or `null` amount counts as 0.
  return mapVariantToInvoicesForSellPos(
    request.products,
    variants,
    taxes,
    request.taxation,
    'kg',
    request.generalDiscountAmount ?? 0,
    request.generalDiscountType,
  );
}

export function invoiceOf(
  request: LegacySaleInvoicePayload,
  variants: readonly ProductVariant[],
  customer: { id: number; name: string } | null = null,
): PosInvoice {
  // The IDs match the defaults elsewhere: location 1 in `stockRow` and register 3 in `requestOf`.
  const location = { id: 1, name: 'Main' };
  return createPosInvoice(
    request,
    customer,
    location,
    { id: 3, name: 'Till' },
    rowsOf(request, variants),
    {},
  );
}

/** Returns the sold variants of an example sale, and the request that the app would send for this sale. */
export function exampleRequest({ taxation, lines, discount }: ExampleSale) {
  // Only a rate of 0 is treated specially. Any other `taxRate` gets the VAT of 15%, so an example
  // with 5 would be taxed at 15%.
  const variants = lines.map(({ taxRate = 15, extras = [] }, index) =>
    variantOf(String(index + 1), {
      ProductVariantToStockLocations: [stockRow({ taxId: taxRate === 0 ? zeroRate.id : vat.id })],
      VariantExtraLocations: extras.map((_, position) => ({ extraId: position + 1, Extra: {} })),
    }),
  );
  const products = lines.map(({ quantity, price, discountPercentage = 0, promotion, extras = [] }, index) => {
    // Extras are numbered from 1, as in `VariantExtraLocations` above. Both sides must count
    // alike, or an extra won't be found on its variant.
    const ordered = extras.map((extra, position) => ({ ...extra, id: position + 1 }));
    const own = { quantity, price, discountPercentage, extras: ordered };
    // Without a promotion this is `undefined`, and spreading it adds no fields. Missing `units`
    // become 0, which stands for the whole line.
    const promoted = promotion && {
      promotionId: 9,
      promotion: { id: 9, ...promotion },
      promotionQuantity: promotion.units ?? 0,
    };
    return lineOf(String(index + 1), { ...own, ...promoted });
  });
  const request = requestOf(products, {
    taxation,
    generalDiscountAmount: discount?.amount ?? 0,
    generalDiscountType: discount?.type ?? 'percentage',
  });
  return { request, variants };
}
