import type { CartLineItem } from '../../src/calc/pos-core/cart/cart-types';
import { sum } from '../amounts';
import { startOfDay } from '../calendar';
import { asEntered } from '../catalogue/prices';
import { demoCart, type DemoCartLine } from '../sales/demo-cart';
import type { Taxation } from '../sign-in/taxes';
import type { Merchant } from '../state';
import { addQuotation } from './quotations';

interface DemoQuotation {
  readonly lines: readonly DemoCartLine[];
  readonly customerId?: number;
  /**
   * The discount on the whole quotation. `rate` is always a fraction, such as 0.1 for 10 %. If `type` is `fixed`, the
   * app shows the discount as an amount in SAR instead of a percentage.
   */
  readonly discount?: { readonly rate: number; readonly type: 'percentage' | 'fixed' };
  readonly taxation?: Taxation;
  readonly sellType?: 'Retail' | 'Wholesale';
  readonly terms?: string;
  /**
   * Fields that overwrite those in the first line of the quotation. For example, an unknown product ID simulates a
   * product that was deleted after the quotation was written.
   */
  readonly changedFields?: Readonly<Record<string, unknown>>;
}

const sample = { sku: '9060', quantity: 2 };

const examples: readonly DemoQuotation[] = [
  {
    lines: [{ sku: '1001', quantity: 4 }, { sku: '2014', quantity: 6 }, sample],
    customerId: 1,
    discount: { rate: 0.1, type: 'percentage' },
  },
  {
    lines: [{ sku: '6001', quantity: 3, extras: [{ id: 2, quantity: 1 }], discount: { rate: 0.2 } }],
    taxation: 'Exclusive',
    customerId: 5,
  },
  { lines: [sample], discount: { rate: 0.05, type: 'fixed' } },
  { lines: [{ sku: '2011', quantity: 20 }], sellType: 'Wholesale', customerId: 8 },
  { lines: [sample], terms: 'Valid while stocks last.\nDelivery within Riyadh is free.', customerId: 2 },
  {
    lines: [{ sku: '6001', quantity: 2 }],
    changedFields: {
      VariantToQuotationToExtras: [
        {
          extraId: 99,
          name: 'Avocado',
          quantity: 1,
          priceTaxExclusive: 4,
          price: 4.6,
          tax: 0.6,
          totalPrice: 4.6,
        },
      ],
    },
  },
  { lines: [sample, { sku: '9001', quantity: 1 }], changedFields: { productVariantId: 999_999 } },
  { lines: [{ sku: '2002', quantity: 1 }, sample] },
  { lines: [{ sku: '2003', quantity: 5 }] },
  { lines: [{ sku: '2010', quantity: 1 }], customerId: 12 },
  { lines: [{ sku: '6403', quantity: 3 }], customerId: 14 },
  {
    lines: [
      { sku: '100', quantity: 2 },
      { sku: '12', quantity: 2 },
    ],
    // With promotion 4, customers who buy filter papers get a pencil at half price. The filter papers in the first line
    // keep their normal price, so `discountApplied` is 0.
    changedFields: { promotionsJson: JSON.stringify({ promotionId: 4, discountApplied: 0 }) },
  },
  { lines: [{ sku: '9020', quantity: 11 }] },
  {
    lines: [{ sku: '2014', quantity: 2 }],
    changedFields: {
      promotionsJson: JSON.stringify({
        promotionId: 7,
        name: '30 % off mugs, ended',
        discountType: 'percentage',
        amount: 30,
        itemIds: [],
        isAll: 0,
        itemType: 'product',
        type: 'simple',
        discountApplied: 10.43,
        startDate: '2024-01-01T00:00:00.000Z',
        endDate: '2024-02-01T00:00:00.000Z',
      }),
    },
  },
];

/** Adds 25 quotations from the last two months: all quotations in `examples`, and some simple quotations. */
export function writeDemoQuotations(merchant: Merchant): void {
  const issuers = ['Sara', 'Omar', 'Huda'];
  for (let index = 0; index < 25; index += 1) {
    const day = startOfDay((index - 25) * 2.4, merchant.company.timezone);
    const writtenAt = new Date(day.getTime() + (9 + (index % 9)) * 60 * 60 * 1000);
    const example = examples[index - 11] ?? {
      lines: [{ ...sample, quantity: index + 1 }],
      customerId: 30 + index,
    };
    addQuotation(
      merchant,
      issuers[index % issuers.length] ?? '',
      quotationBody(merchant, example, writtenAt),
    );
  }
}

/** Returns the body of the request with which the app saves a quotation. */
export function quotationBody(merchant: Merchant, quotation: DemoQuotation, writtenAt: Date) {
  const { taxation = merchant.prices.sellTaxation, sellType = 'Retail', discount, customerId } = quotation;
  const location = merchant.locations[0];
  const cart = demoCart(merchant, location?.id ?? 0, quotation.lines, {
    invoiceDiscount: discount?.rate,
    priceMode: sellType,
  });
  const { total, totalTax } = cart.amountSummary;
  const totalDiscount = cart.discountSummary.Product + cart.discountSummary.Invoice;
  const customer = customerId === undefined ? undefined : merchant.customers.get(customerId);
  const time = writtenAt.toISOString();
  const expiry = new Date(writtenAt.getTime() + 14 * 24 * 60 * 60 * 1000).toISOString();
  const [first, ...others] = cart.lineItems.map((line) => quotedLine(line, taxation, discount?.rate ?? 0));
  return {
    tempCustData: customer?.name ?? null,
    expiryDate: `${expiry.slice(0, 10)}T00:00:00.000Z`,
    issueDate: time,
    stockLocationId: location?.id,
    merchantId: 1,
    registerId: merchant.registers[0]?.id,
    salesmanId: null,
    customerId: customerId ?? null,
    customerData: customer
      ? { id: customer.id, name: customer.name, mobileNumber: customer.mobileNumber }
      : { id: null, name: null, countryKey: 'SA', mobileNumber: '' },
    discountsJson: JSON.stringify(
      discount
        ? [
            {
              name: 'Other Discount',
              discountType: 'discount',
              value: totalDiscount,
              type: discount.type,
              discount:
                discount.type === 'fixed' ? asEntered(totalDiscount, taxation, 15) : discount.rate * 100,
            },
          ]
        : [],
    ),
    taxJson: JSON.stringify(
      cart.taxSummary.map(({ code, name, rate, total: value }) => ({ code, name, rate: rate * 100, value })),
    ),
    totalTax,
    totalDiscount,
    totalPriceTaxInclusive: total,
    subtotalTaxExclusive: total - totalTax + totalDiscount,
    totalTaxInclusive: null,
    terms: quotation.terms ?? '',
    createdAt: time,
    updatedAt: null,
    VariantToQuotations: [{ ...first, ...quotation.changedFields }, ...others],
    promotionsJson: null,
    sellType,
    unit: merchant.weighedProducts.unit,
    priceConfigurationJson: { defaultTaxRate: 15, sellTaxStatus: taxation, costTaxStatus: taxation, id: 1 },
  };
}

/**
 * Converts a line of the cart into a line of the quotation. If the line is a burger with extra cheese, the new line's
 * `priceTaxExclusive` is the price of the burger alone, but `tax` is the tax on the burger and the cheese.
 */
function quotedLine(line: CartLineItem, taxation: Taxation, invoiceRate: number) {
  const { quantity, tax, priceTaxExclusive, promotionDetails, discounts } = line;
  const rate = tax.rate * 100;
  const off = line.totalDiscount / quantity;
  const unit = priceTaxExclusive.base - off;
  const [promotion] = promotionDetails;
  const discountApplied = discounts.find(({ type }) => type === 'Promotion')?.total ?? 0;
  const lineTax = tax.total * (1 - invoiceRate);
  const { id: promotionId, name, discountType, amount, type, startDate, endDate } = promotion ?? {};
  const extras = line.extras
    .filter((extra) => extra.quantity > 0)
    .map(({ id, name: extraName, quantity: count, priceTaxExclusive: { base } }) => {
      const price = asEntered(base, taxation, rate);
      const extra = { extraId: id, name: extraName, quantity: count, priceTaxExclusive: base, price };
      return { ...extra, tax: base * tax.rate, totalPrice: price * count };
    });
  // Don't count the tax on the extras twice. If prices include tax, the price of each extra already contains its tax,
  // so subtract that tax from the line's total.
  const extrasTax = taxation === 'Inclusive' ? sum(extras.map((extra) => extra.tax * extra.quantity)) : 0;
  return {
    productVariantId: line.variantId,
    quantity,
    priceTaxExclusive: unit,
    discount: asEntered(off, taxation, rate),
    totalTaxExclusive: unit * quantity,
    tax: lineTax / quantity,
    totalPriceTaxInclusive: (unit - extrasTax) * quantity + lineTax,
    taxJson: JSON.stringify({ name: tax.name, code: tax.code, rate, value: lineTax }),
    promotionsJson: JSON.stringify(
      discountApplied > 0
        ? {
            ...{ promotionId, name, discountType, amount, itemIds: [], isAll: 0, itemType: 'product', type },
            ...{ discountApplied, startDate, endDate: endDate || null },
          }
        : { discountApplied: 0 },
    ),
    VariantToQuotationToExtras: extras,
  };
}
