/*
 * Builds the newer API's view of a stored invoice from the invoice itself, the catalogue and the
 * figures that `figuresOf` calculates for each line. `newerInvoice` assembles the whole and hands
 * payments, promotion groups and lines to helpers; `newerLine` in turn passes its figures and unit
 * count to `discountsOf`, so that prices and discounts rest on the same numbers. Nothing is
 * written back to the invoice. `newerPayments` also works alone, for rows of a list.
 */
import { sum } from '../amounts';
import { isFields, listOf, numberOf, type Fields } from '../http/fields';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import { figuresOf, invoiceRateOf, taxOf } from '../sales/line-figures';
import { cartTax } from '../sales/newer/cart-tax';
import { nameOf } from '../sales/older-invoice';
import type { Merchant } from '../state';

/**
 * Converts an invoice to the format of the newer API, even if the sale was made through the older one. Amounts and
 * quantities are positive, even for returns.
 */
export function newerInvoice(merchant: Merchant, invoice: StoredInvoice) {
  const { lines, totals, customer, promotionGroups } = invoice;
  // The first line stands for the whole invoice when the general discount rate is read. An invoice
  // without lines gets rate 0.
  const [firstLine] = lines;
  return {
    id: invoice.id,
    invoiceNumber: invoice.number,
    type: invoice.type,
    createdAt: invoice.completedAt.toISOString(),
    supplyDate: invoice.supplyDate,
    notes: invoice.notes,
    userId: invoice.userId,
    registerId: invoice.registerId,
    sourceId: 0,
    customFieldsData: [],
    total: Math.abs(totals.total),
    sellTaxStatus: merchant.prices.sellTaxation,
    saleType: invoice.sellType,
    generalDiscountRate: firstLine ? invoiceRateOf(invoice, firstLine) : 0,
    customer,
    meta: { userName: nameOf(merchant, invoice.userId) },
    invoicePayments: newerPayments(invoice),
    invoiceSnapshots: [{ snapshot: { templateSetting: JSON.parse(invoice.receiptSettings) as unknown } }],
    promotionGroups: promotionGroups.filter(isFields).map((group) => ({
      ...group,
      xLineItemQuantities: groupUnits(lines, group.xLineItemQuantities),
      yLineItemQuantities: groupUnits(lines, group.yLineItemQuantities),
    })),
    invoiceVariants: lines.map((line) => newerLine(merchant, invoice, line)),
  };
}

/**
 * Lists the payments of an invoice. If the invoice isn't fully paid, the last entry contains the amount that the
 * customer still owes.
 */
export function newerPayments({ type, payments, totals }: StoredInvoice) {
  const paid = payments
    .filter(({ amount }) => amount !== 0)
    .map(({ method, amount }) => ({
      type: 'Credit',
      amount: Math.abs(amount),
      paymentMethodType: method.type,
      paymentMethodName: method.name,
    }));
  // Payments keep their sign in this sum. For a total of 115 and a payment of 100, 15 is open and
  // becomes the debit entry. Differences below 0.01 count as paid, because adding decimal
  // fractions can leave a tiny remainder. Returns and overpaid sales get no debit entry.
  const open = totals.total - sum(payments.map(({ amount }) => amount));
  if (type === 'POSReturn' || open < 0.01) return paid;
  const debit = { type: 'Debit', amount: Number(open.toFixed(2)) };
  return [...paid, { ...debit, paymentMethodType: 'Post', paymentMethodName: 'PostPay' }];
}

/**
 * Completes the list of products that were sold together in a promotion, such as "buy two, get one free". If the app
 * didn't send the variant ID or the price of a product, this function takes it from the lines of the sale.
 */
function groupUnits(lines: readonly StoredLine[], units: unknown): Fields[] {
  return listOf(units)
    .filter(isFields)
    .map((unit) => {
      const line = lines.find(({ sno }) => sno === numberOf(unit.lineItemId));
      // `unit` comes last, so values that the app sent replace those from the line. If no line has
      // this number, the missing values stay undefined and disappear from the JSON.
      return { variantId: line?.productVariantId, price: line?.costExclusive, ...unit };
    });
}

function newerLine(merchant: Merchant, invoice: StoredInvoice, line: StoredLine) {
  // The catalogue may not have the variant; stock management then counts as on, and the product ID
  // is left out.
  const variant = merchant.catalogue.variant(line.productVariantId);
  const figures = figuresOf(invoice, line);
  const { invoiceRate, taxRate } = figures;
  const tax = taxOf(line);
  // If a customer returns only units that a promotion had made cheaper, `quantity` is 0, and `promotionQuantity`
  // contains the number of units.
  const units = Math.abs(line.quantity) || Math.abs(line.promotionQuantity);
  // Only affects the tracks: units on a return have no available quantity.
  const isReturn = invoice.type === 'POSReturn';
  // Stored amounts cover the whole line, so values per unit are divided by `units`, which must not
  // be 0. A tax of -30 on 2 returned units gives a `unitAmount` of 15. The total of an extra is
  // per unit too, after the invoice discount and with tax: 4 extras on 2 units at a price of 5,
  // with a discount of 0.1 and a tax rate of 0.15, give 2 × 5 × 0.9 × 1.15 = 10.35.
  return {
    id: line.id,
    invoiceId: invoice.id,
    variantId: line.productVariantId,
    sku: line.sku,
    name: line.name,
    type: line.type,
    quantity: Math.abs(line.quantity),
    promotionQuantity: Math.abs(line.promotionQuantity),
    serialNumber: line.sno,
    manageStockLevel: variant?.manageStockLevel ?? true,
    sellPrice: figures.price,
    originalPrice: figures.price,
    cost: line.unitCost,
    unitExtrasTotal: figures.extras,
    subtotal: Math.abs(line.subtotalExclusive),
    total: Math.abs(line.totalInclusive),
    tax: Math.abs(line.taxAmount),
    taxConfig: {
      ...(tax ? cartTax(tax) : { rate: 0, taxLines: [] }),
      unitAmount: Math.abs(line.taxAmount) / units,
    },
    discounts: discountsOf(line, figures, units),
    meta: {
      productId: variant?.productId,
      type: line.type,
      unit: line.WeightedVariantToInvoice?.unit ?? '',
      trackType: line.trackType,
      trackDetails: line.VariantToInvoiceTracks.map(({ variantToTrackId, trackNo, quantity }, position) => ({
        id: variantToTrackId ?? position + 1,
        trackNo,
        quantity,
        availableQuantity: isReturn ? 0 : quantity,
      })),
      extras: line.VariantToInvoiceExtras.map(({ name, quantity, price }) => ({
        name,
        quantity: Math.abs(quantity) / units,
        total: (Math.abs(quantity) / units) * price * (1 - invoiceRate) * (1 + taxRate),
        priceTaxExclusive: { base: price },
      })),
      packs: line.VariantToInvoicePacks.map(({ rate, name, productVariantId }) => ({
        id: productVariantId,
        variantId: productVariantId,
        rate,
        name,
      })),
      composites: line.CompositeVariantToInvoiceParts.map(({ productVariantId, ...part }) => ({
        ...part,
        id: productVariantId,
        variantId: productVariantId,
      })),
      eCards: line.VariantToInvoiceEcards.map(({ ecardId, code }) => ({ id: ecardId, code })),
    },
  };
}

type Figures = ReturnType<typeof figuresOf>;

/**
 * Lists up to three discounts in a fixed order: promotion, product, invoice. Rates are fractions
 * of 1, so a discount of 20 on a price of 100 has rate 0.2, even if a promotion has the type
 * `Fixed`.
 */
function discountsOf(line: StoredLine, figures: Figures, units: number) {
  const { price, extras, promotion, discount, invoiceRate, cheaperUnits } = figures;
  // The amount per unit to which the invoice discount applies. With price 100, extras 10 and
  // discount 20, it is 90, so an invoice rate of 0.1 takes off 9 per unit, or 18 for 2 units. The
  // promotion is subtracted only if `cheaperUnits` is 0.
  const before = price + extras - discount - (cheaperUnits === 0 ? promotion : 0);
  // A discount that doesn't apply leaves `false` in the array, which the filter at the end
  // removes. The promotion's total is the stored amount, whereas the other two multiply the amount
  // per unit by `units`.
  return [
    promotion > 0 && {
      type: 'Promotion',
      name: line.promotion?.name ?? '',
      amountType: line.promotion?.discountType === 'fixed' ? 'Fixed' : 'Percentage',
      rate: promotion / price,
      unitAmount: promotion,
      total: Math.abs(line.promotionAmount),
      meta: { promotion: { type: line.promotion?.type } },
    },
    discount > 0 && {
      type: 'Product',
      name: '',
      amountType: 'Percentage',
      rate: discount / price,
      unitAmount: discount,
      total: discount * units,
    },
    invoiceRate > 0 && {
      type: 'Invoice',
      name: '',
      amountType: 'Percentage',
      rate: invoiceRate,
      unitAmount: before * invoiceRate,
      total: before * invoiceRate * units,
    },
  ].filter((entry) => entry !== false);
}
