/*
 * Tests which sales the validation refuses and with which status. `refusal` sends a sale of one
 * product through the real row and invoice calculations before validating it, so a change to the
 * pricing can also break these cases. The table covers cost, stock and gift card codes, while the
 * last test gives rows directly to `validateTrackedVariant`. Each check builds its own request and
 * rows.
 */
import { expect, it } from 'vitest';
import type { ProductVariant } from '../product/product-variant';
import { posInvoiceService } from './pos-invoice-service';
import { posInvoiceValidationService } from './pos-invoice-validation-service';
import { invoiceOf, lineOf, requestOf, rowsOf, stockRow, variantOf } from './sale-data.testing';
import type { LegacySaleInvoicePayload, LegacySaleProduct } from './sale-request';

/**
 * Prices and costs both include tax here, so they can be compared as written: at 15% VAT, 23 is 20
 * without tax on either side.
 */
const inclusive = { sellTaxation: 'Inclusive', costTaxation: 'Inclusive' };
/**
 * Both rules are on by default. A case passes `{}` as its fourth argument to drop them.
 */
const strict = { 'sell.on.price.lt.cost': '0', 'sell.on.quantity.lt.zero': '0' };

/**
 * Checks a sale of one product that the customer will pay for later. Returns the error if the sale is refused, or
 * `undefined` if it is accepted.
 */
function refusal(
  line: Partial<LegacySaleProduct>,
  variant: Partial<ProductVariant>,
  sale: Partial<LegacySaleInvoicePayload> = {},
  settings: object = strict,
): unknown {
  // The request has no payments, so it needs a customer. Otherwise `checkPayment` would refuse
  // sales that leave an amount open, and cases that should be accepted would fail.
  const request = requestOf([lineOf('1', line)], { taxation: 'Inclusive', customerId: 4, ...sale });
  const variants = [variantOf('1', variant)];
  const customer = { id: 4, name: 'Layla' };
  const invoice = invoiceOf(request, variants, customer);
  // This needs the finished rows, because the required quantities come from them and not from the
  // request.
  const used = posInvoiceService.getAllUsedVariants(variants, invoice.VariantToInvoices);
  try {
    posInvoiceValidationService.validateSalePosInvoice(
      { status: 'Opened' },
      request,
      variants,
      { isActive: true },
      Object.entries(settings).map(([settingName, settingValue]) => ({
        settingName,
        settingValue: String(settingValue),
      })),
      { schemaName: 'demo' },
      customer,
      invoice,
      'demo',
      used,
      inclusive,
    );
    return undefined;
  } catch (error) {
    // The error is returned as it is, because a refused quantity is a plain object and not an
    // `Error`. Errors from building the invoice happen before the `try`, so they fail the test
    // instead of counting as a refusal.
    return error;
  }
}

/**
 * Replaces the whole stock list, but the new row keeps the default quantity of 10.
 */
const costing = (cost: number) => ({ ProductVariantToStockLocations: [stockRow({ cost })] });
/**
 * Halves the price: 46 becomes 23, and 45 becomes 22.50, which is below the cost of 23.
 */
const half = { generalDiscountAmount: 50, generalDiscountType: 'percentage' };
/**
 * The retail check still compares the full price of 46 with the cost. The check after the discount
 * skips the row because of `free_product`; otherwise a price of 0 would be refused.
 */
const free = { id: 5, type: 'conditional', discountType: 'free_product', amount: 100 };

it.each<[string, Parameters<typeof refusal>, number | undefined]>([
  ['can be sold at cost', [{ price: 23 }, costing(23)], undefined],
  ['can’t be sold below cost', [{ price: 22 }, costing(23)], 422],
  [
    'can be sold below cost at wholesale prices',
    [{ price: 22 }, costing(23), { sellType: 'Wholesale' }],
    undefined,
  ],
  ['can be sold below cost if the shop allows it', [{ price: 22 }, costing(23), {}, {}], undefined],
  // The invoice discount lowers the price from 46 to 23, which is exactly the cost. So the product isn't sold below
  // cost.
  ['can be discounted to its cost', [{ price: 46 }, costing(23), half], undefined],
  [
    'can’t be discounted below its cost, even at wholesale prices',
    [{ price: 45 }, costing(23), { ...half, sellType: 'Wholesale' }],
    422,
  ],
  [
    'can be given away by a promotion',
    [{ price: 46, promotion: free, promotionId: 5 }, costing(23), half],
    undefined,
  ],
  ['can’t be sold without enough stock', [{ quantity: 11 }, {}], 409],
  ['can be sold without enough stock if the shop allows it', [{ quantity: 11 }, {}, {}, {}], undefined],
  [
    'can’t be sold without enough gift card codes',
    [{ quantity: 2, ecards: ['a'] }, { Product: { type: 'ecard' }, Ecards: [{ id: 1, code: 'a' }] }, {}, {}],
    409,
  ],
])('when a sale is checked, a product %s', (_, sale, status) => {
  const found = refusal(...sale);
  // An accepted sale returns `undefined`, and `toMatchObject` needs an object.
  if (status === undefined) expect(found).toBeUndefined();
  else expect(found).toMatchObject({ status });
});

it('refuses a sale of two units if the same serial number was scanned for both', () => {
  // The IDs start at 1 because `validateTrackedVariant` treats a `variantToTrackId` of 0 as an
  // unknown serial number.
  const VariantToTracks = ['A', 'B'].map((trackNo, id) => ({ id: id + 1, trackNo, quantity: 1 }));
  const phone = variantOf('1', {
    trackType: 'serial',
    ProductVariantToStockLocations: [stockRow({ VariantToTracks })],
  });
  const check = (...serials: string[]) => {
    for (const row of rowsOf(requestOf([lineOf('1', { quantity: 2, serials })]), [phone])) {
      posInvoiceValidationService.validateTrackedVariant(row);
    }
  };
  // Repeated serial numbers count once. A, A, B leaves two for two units, but A, A leaves only
  // one. A, X has the right count, so it reaches the check for unknown serial numbers.
  expect(() => check('A', 'A', 'B')).not.toThrow();
  expect(() => check('A', 'A')).toThrow("entered serials don't match the number of sold products.");
  expect(() => check('A', 'X')).toThrow("serials [X] are not associated with sku '1'.");
});
