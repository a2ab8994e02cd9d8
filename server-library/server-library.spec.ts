/*
 * Tests the server library through its entry point, so that the exports are checked along with the
 * results. The sale tests follow quantities from a sold product down to the stock of its parts,
 * using builders for requests and variants from the calculation library. The other tests cover
 * ARNs, the bounds of fiscal periods and the contents of exceptions.
 */
import { describe, expect, it } from 'vitest';
import {
  lineOf,
  requestOf,
  rowsOf,
  variantOf,
} from '../src/calc/service-common/pos-invoice/sale-data.testing';
import {
  checkFiscalPeriodClash,
  convertTimePeriodToMonths,
  filterFiscalPeriods,
  FiscalPeriodTimePeriod,
  getArn,
  isDateInFiscalPeriodRange,
  PosStockService,
  Product,
  VelmoException,
} from './index';

describe('stock changes of a sale', () => {
  const update = { productVariantId: 1, stockLocationId: 1, quantityChanged: 3 };
  // `detail` is declared further down. This works because `changes` first runs inside a test, when
  // both constants have their values.
  const changes = (type: string, variant: object, variantDetails: Parameters<typeof detail>[0][]) =>
    Product.ProductFactory.getProduct(type).getVariantQuantityAndCostOfProduct({
      variant: { ...update, ...variant },
      variantDetails: variantDetails.map(detail),
    });
  const detail = (fields: { rate: number; productVariant?: { id: number; type: string } }) => ({
    productVariantId: 2,
    ...fields,
  });

  it('selling a package or a composite product lowers the stock of the products inside', () => {
    expect(changes('child', {}, [])).toEqual([update]);
    // Two packages of 6 take 2 × 6 = 12 pieces from the stock, and the cost of 12 per package
    // becomes 12 / 6 = 2 per piece.
    expect(changes('package', { quantityChanged: 2, newCost: 12 }, [{ rate: 6 }])).toEqual([
      { ...update, productVariantId: 2, quantityChanged: 12, newCost: 2 },
    ]);
    // The composite product contains a package, so both rates count: 3 sold × 2 packages × 4
    // pieces = 24 pieces of variant 5.
    const pack = { id: 2, type: 'package', productVariantId: 5, rate: 4 };
    expect(changes('composite', {}, [{ rate: 2, productVariant: pack }])).toEqual([
      { ...update, productVariantId: 5, quantityChanged: 24 },
    ]);
    expect(() => changes('composite', {}, [{ rate: 2 }])).toThrow('Product Variant type is required');
    expect(() => changes('bundle', {}, [])).toThrow('Product Type does not exist');
  });

  it('in the stock changes of an invoice row, the extras come before the product itself', () => {
    const extras = [2, 3].map((quantity, index) => ({ id: index + 1, price: 1, quantity }));
    // The rate converts the quantity of an extra into stock: 2 × 1 = 2 for variant 20 and 3 × 0.5
    // = 1.5 for variant 21.
    const offered = [1, 0.5].map((rate, index) => ({
      extraId: index + 1,
      Extra: { rate, productVariantId: 20 + index },
    }));
    const rows = rowsOf(requestOf([lineOf('1', { extras })]), [
      variantOf('1', { VariantExtraLocations: offered }),
    ]);
    const updates = PosStockService.getQuantityUpdatesForStockLocation(rows, 1);
    expect(updates.map((one) => [one.productVariantId, one.quantityChanged])).toEqual([
      [20, 2],
      [21, 1.5],
      [1, 1],
    ]);
  });

  it('the scarcest part at a stock location limits how many composite products can be made there', () => {
    // The position in the list determines the stock location: the first quantity belongs to
    // location 3, the second to location 4.
    const at = (...quantities: number[]) =>
      quantities.map((quantity, index) => ({ stockLocationId: index + 3, quantity }));
    const productToComposite = [
      { rate: 2, variantToLocation: at(10, 0) },
      { rate: null, variantToLocation: at(9, 10) },
    ];
    // At location 3, the first part is enough for 10 / 2 = 5 products, and the second part doesn't
    // lower this limit. At location 4, the first part is out of stock, so the result is 0. Each
    // key joins the product's ID and the location's ID.
    const quantities = Product.CompositeProduct.calculateCompositeQuantity({ id: 12, productToComposite });
    expect(quantities).toEqual({ '12-3': 5, '12-4': 0 });
    // 20 / 6 is about 3.3, but only whole packages count.
    expect(Product.PackageProduct.calculatePackageQuantity(6, 20)).toBe(3);
  });
});

it('builds ARNs only for known types of cloud resources', () => {
  const request = { region: 'r', accountId: 'a', type: 'LambdaFunction', resourceName: 'n' } as const;
  expect([getArn(request), getArn(request)]).toEqual([
    'arn:aws:lambda:r:a:function:n',
    'arn:aws:lambda:r:a:function:n',
  ]);
  // Only the ARN of a Lambda function has an additional "function:" before the name.
  expect(getArn({ ...request, type: 'SqsQueue' })).toBe('arn:aws:sqs:r:a:n');
  // A caller without TypeScript may pass an unknown type of resource.
  expect(() => getArn({ ...request, type: 'Bucket' as 'SqsQueue' })).toThrow('Not Implemented.');
});

it('counts the first and the last moment of a fiscal period as part of the period', () => {
  const [first, second] = [
    { startDate: '2024-01-01', endDate: '2024-03-31' },
    { startDate: '2024-03-31', endDate: '2024-06-30' },
  ];
  // Both periods contain March 31, and this one shared day is enough for a clash.
  expect(checkFiscalPeriodClash(second, [first])).toBe(true);
  expect(checkFiscalPeriodClash({ ...second, startDate: '2024-04-01' }, [first])).toBe(false);

  const open = { startDateTime: '2024-01-01T00:00:00Z', endDateTime: '2024-03-31T00:00:00Z', status: 'Open' };
  expect(isDateInFiscalPeriodRange(open.endDateTime, [open])).toBe(true);
  // The date lies in the period, but the period is open, so the filter by status leaves nothing to
  // search.
  expect(filterFiscalPeriods([open], open.endDateTime, 'Closed')).toBe(false);
  expect(convertTimePeriodToMonths(FiscalPeriodTimePeriod.SixMonth)).toBe(6);
  expect(convertTimePeriodToMonths('Decade')).toBe(0);
});

it('an exception keeps the status, the code and the messages that the back-end service has sent', () => {
  const [messages, trace] = [['not here'], 'at line 1'];
  const error = new VelmoException.NotFound(messages, 'NF', trace);
  expect(error).toBeInstanceOf(Error);
  // The property `Error` needs another name here. A constant called `Error` would hide the global
  // class in the whole test, and the `toBeInstanceOf` check above would fail with a
  // `ReferenceError`.
  const { status, code, response, Error: record } = error;
  expect({ status, code, response, record, trace: error.trace }).toEqual({
    status: 404,
    code: 'NF',
    response: messages,
    trace,
    record: { stackTrace: trace, errorCode: 'NF', meta: { msgs: messages } },
  });
});
