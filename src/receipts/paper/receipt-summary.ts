/*
 * Lays out totals that were calculated earlier; the only sum made here is that of the two kinds of
 * discount. Rows are collected in groups, and each group becomes a `tbody` of its own. Payments
 * get one group each, and debt and savings appear only if they are above zero.
 */
import type { ReceiptPayment, SaleReceipt } from '../record/sale-receipt';
import { html, type Markup, type Part } from './markup';
import type { ReceiptContext } from './receipt-context';
import { receiptTime } from './receipt-time';

/**
 * Creates the table below the list of products. The table shows the number of products, the totals, the taxes, the
 * payments and the amount that the customer still owes.
 */
export function receiptSummary(receipt: SaleReceipt, context: ReceiptContext): Markup {
  const { settings, labels, money, translate } = context;
  const { summary, lineItems, payments } = receipt;
  const { promotions, otherDiscounts, saved, totalDebitAmount } = summary;
  const debt = settings.sellOnB2B ? labels.debitAmountFromCustomer : labels.debitAmountPOSInv;
  // The order here is the order on paper. A row that is switched off leaves a falsy value in its
  // group, and a group with nothing else is dropped below. With `totalItems` off, for example, the
  // first group is `[false]` and creates no empty `tbody`.
  const groups: Part[][] = [
    [settings.totalItems && row(labels.totalItems, lineItems.length, 'total-items-head')],
    [row(labels.subtotalTaxExclusive, money(summary.subtotal))],
    [
      row(labels.totalDiscount, money(promotions + otherDiscounts), 'strong'),
      isShown(promotions, settings.hideNaPromotionFooter) && row(labels.promotions, money(promotions)),
      isShown(otherDiscounts, settings.hideNaDiscountFooter) &&
        row([labels.otherDiscounts, saved > 0 && ` (${labels.taxExclusive})`], money(otherDiscounts)),
    ],
    [
      row(labels.totalTax, money(summary.totalTax), 'strong total-tax'),
      ...summary.taxes.map(({ name, rate, amount }) =>
        row(html`<bdi>${taxName(name, translate)}</bdi> <bdi dir="ltr">(${rate}%)</bdi>`, money(amount)),
      ),
    ],
    [row(html`${labels.total} (${labels.taxInclusive})`, money(summary.total), 'grand-total')],
    ...payments.map((payment) => [paymentRow(payment, context)]),
    [totalDebitAmount > 0 && row(debt, money(totalDebitAmount), 'strong debt')],
  ];
  return html`<table class="summary-section">
      ${groups
        .filter((rows) => rows.some(Boolean))
        .map(
          (rows) =>
            html`<tbody class="summary-group">
              ${rows}
            </tbody>`,
        )}
    </table>
    ${saved > 0 && html`<p class="fixed-discount">${labels.youSaved} <b>${money(saved)}</b></p>`}`;
}

function row(key: Part, value: Part, className = ''): Markup {
  return html`<tr class="summary-key-value ${className}">
    <td class="key">${key}</td>
    <td class="value">${value}</td>
  </tr>`;
}

/**
 * An amount above zero is always shown. For 0, the row appears unless the setting hides it, so an
 * unset setting prints a row with 0.
 */
function isShown(amount: number, hidesNothing: boolean | undefined): boolean {
  return amount > 0 || !hidesNothing;
}

/**
 * This exact name is shortened in every language and never reaches the translation. At a rate of
 * 15, its row starts with "VAT (15%)".
 */
function taxName(name: string, say: ReceiptContext['translate']): string {
  return name === 'Value Added Tax' ? 'VAT' : say(name);
}

function paymentRow(payment: ReceiptPayment, { labels, money, translate }: ReceiptContext): Markup {
  const { methodName, paymentAmount, paymentNumber, paidAt, username } = payment;
  // A `Date` is formatted like the other times on the receipt. Anything else is printed as it is.
  const time = paidAt instanceof Date ? receiptTime(paidAt, labels) : paidAt;
  // Missing details are removed here, because each remaining entry gets its own `div`, even an
  // empty one.
  const details = [paymentNumber, time, username && `User: ${username}`].filter(Boolean);
  return row(
    html`<b>${labels.paidAmount} (<bdi>${translate(methodName)}</bdi>)</b>
      ${details.map((text) => html`<div class="payment-detail"><bdi>${text}</bdi></div>`)}`,
    money(paymentAmount),
    'paid-amount',
  );
}
