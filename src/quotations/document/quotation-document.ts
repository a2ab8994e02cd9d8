/*
 * Builds the printed quotation as one HTML string. `buildQuotationHtml` nests smaller pieces of
 * markup: the facts about the company and the customer, one table row for each line that still has
 * its product, and the summary. Table rows calculate their amounts from the unit price, discount
 * and tax rate of the line, while the summary mostly prints totals that are stored in the
 * quotation. Both pass their amounts through `amount`. Nothing is kept between calls.
 */
import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY, DiscountKind, TaxationType } from '../../core/app-constants';
import { formatAmount, roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { parseJson } from '../../core/storage/parse-json';
import { flatAddress } from '../../customers/flat-address';
import type { Customer } from '../../offline/customers/customer';
import { withoutTax } from '../../products/unit-price';
import { withTax } from '../../products/variant-functions';
import { html, type Markup, type Part } from '../../receipts/paper/markup';
import { fontStyles } from '../../receipts/paper/receipt-fonts';
import { roundTaxes } from '../../receipts/record/tax-rows';
import type { Quotation, QuotationDiscountEntry, QuotationTaxEntry, QuotedLine } from '../quotation';
import { quotationNumber } from '../quotation-number';
import style from './quotation-document.css' with { loader: 'text' };
import { offeredExtras, subtotalOf, sumOfPromotions, taxRateOf } from './quoted-amounts';

const { add, multiply, subtract } = PrecisionMath;

/**
 * A discount type that isn't listed here is printed as its raw code.
 */
const discountNames: Readonly<Record<string, string>> = {
  [DiscountKind.DISCOUNT]: 'خصم إضافي',
  [DiscountKind.PROMOTION]: 'خصم العروض',
};
/**
 * The keys are the tax codes in `taxJson`. A code without an entry is printed unchanged.
 */
const taxNames: Readonly<Record<string, string>> = {
  VAT: 'قيمة الضريبة المضافة',
  NONE: 'ضريبة صفرية',
};

/**
 * Creates the document that the customer gets on paper: a complete HTML page in Arabic. The page contains its fonts and
 * styles, so it loads no other files.
 */
export function buildQuotationHtml(quotation: Quotation, logo?: string): string {
  const { VariantToQuotations: lines = [], terms } = quotation;
  const body = html`<body>
    ${logo && html`<img class="logo" src="${logo}" alt="Logo" />`}
    <h1>عرض سعر</h1>
    ${facts(quotation)}
    <hr />
    <table class="lines">
      <thead>
        <tr>
          <th class="quantity">الكمية</th>
          <th class="product">اسم المنتج / SKU</th>
          <th class="price">السعر غير شامل الضريبة</th>
          <th class="tax">الضريبة</th>
          <th class="total">المجموع (شامل الضريبة)</th>
        </tr>
      </thead>
      <tbody>
        ${lines.map((line) => line.ProductVariant && row(line, quotation))}
      </tbody>
    </table>
    ${summary(quotation, lines)}
    <hr />
    <h2>الشروط والأحكام</h2>
    <p class="terms">${withLineBreaks(terms ?? '')}</p>
    <hr />
  </body>`;
  // This is an ordinary template string, so the font rules and the CSS text go into the page
  // exactly as they are. The finished body is added through its `text`.
  return `<!doctype html>
<html lang="ar" dir="rtl">
<head>
<meta charset="utf-8" />
<title>${quotationNumber(quotation)}</title>
<style>
${fontStyles('ar', 'Montserrat')}
${style}
</style>
</head>
${body.text}
</html>`;
}

function facts(quotation: Quotation): Markup {
  const { issuerName, issueDate, expiryDate, Customer: customer } = quotation;
  // Without a timezone, `formatDate` uses the zone of the device, which suits the moment of
  // creation. The expiry date is formatted in UTC so that its day is the same on every device:
  // 2024-03-31T00:00Z would otherwise be printed as 30 March at UTC-5.
  const day = (time: string, timezone?: string) =>
    time && html`<bdi>${formatDate(time, DATE_FORMAT_DISPLAY, 'en-US', timezone)}</bdi>`;
  // `bdi` isolates each value, so Latin names and digits can't change the order of the Arabic text
  // around them.
  const fact = (label: Part, value: Part) => html`
    <div>
      <dt>${label}</dt>
      <dd><bdi>${value}</bdi></dd>
    </div>
  `;
  return html`<dl>
    ${fact([quotation.companyName, ','], quotation.companyAddress)} ${fact('أنشئ بواسطة', issuerName)}
    ${fact('اسم العميل', customer?.name)} ${fact('الرقم الضريبي', quotation.companyVatNumber)}
    ${fact('تاريخ الإنشاء', day(issueDate))}
    ${fact('رقم جوال العميل', html`<bdi dir="ltr">${customer?.mobileNumber}</bdi>`)}
    ${fact('رقم عرض السعر', html`<bdi dir="ltr">${quotationNumber(quotation)}</bdi>`)}
    ${fact('تاريخ الإنهاء', day(expiryDate, 'UTC'))} ${fact('الرقم الضريبي للعميل', customer?.vatNumber)}
    <div class="customer-address">
      <dt>عنوان العميل</dt>
      <dd><bdi>${customer && addressOf(customer)}</bdi></dd>
    </div>
  </dl>`;
}

/** Returns an address such as "7542 King Fahd Rd - Olaya, Riyadh - 12345". */
function addressOf(customer: Customer): string {
  const { buildingNo, streetName, district, city, zip } = flatAddress(customer);
  // Each separator belongs to the part after it, so a missing part also removes its separator.
  // Without a district, the result is "7542 King Fahd Rd, Riyadh - 12345".
  return [
    buildingNo,
    streetName && ` ${streetName}`,
    district && ` - ${district}`,
    city && `, ${city}`,
    zip && ` - ${zip}`,
  ]
    .filter(Boolean)
    .join('');
}

/**
 * Creates the table row of a line. The amounts don't include the discount on the whole quotation, which is printed
 * below the table.
 */
function row(line: QuotedLine, { priceConfigurationJson }: Quotation): Markup {
  const { quantity, ProductVariant: variant, priceTaxExclusive, discount } = line;
  const rate = taxRateOf(line);
  const extras = offeredExtras(line);
  // The sum starts with the price of the product, and the quantity of an extra counts per unit. A
  // product for 10 with two extras at 1.5 gives 13.
  const price = extras.reduce(
    (sum, extra) => add(sum, multiply(extra.priceTaxExclusive, extra.quantity)),
    priceTaxExclusive,
  );
  const isInclusive = priceConfigurationJson?.sellTaxStatus === TaxationType.INCLUSIVE;
  // The price is already reduced, so adding the discount restores the earlier price. The price has
  // no tax, but the discount follows the merchant's price setting, so its tax must come off first.
  // With inclusive prices at 15%, a discount of 11.5 becomes 10, and a price of 90 gives 100.
  const before = add(price, isInclusive ? withoutTax(discount, rate) : discount);
  // `INCLUSIVE` is fixed here because the prices in this method have no tax, whatever the
  // merchant's setting is.
  const taxed = (unitPrice: number) => withTax(unitPrice, rate, TaxationType.INCLUSIVE);
  // Calculated from the rate, because the stored `tax` of the line is already reduced by a
  // discount on the whole quotation. A price of 90 at 15% gives 13.5 for one unit.
  const tax = subtract(taxed(price), price);
  const total = (unitPrice: number) => amount(multiply(taxed(unitPrice), quantity));
  // The price and tax columns are for one unit, and only the total is multiplied by the quantity.
  // Extras are shown for the whole line: two per unit and three units print "6x". The discount is
  // printed as a negative amount, such as 90 - 100 = -10.
  return html`<tr>
    <td class="quantity"><bdi>${quantity}x</bdi></td>
    <td class="product">
      <b><bdi>${variant?.name}</bdi></b
      ><br />
      <bdi>${variant?.sku}</bdi>
      ${extras.map(
        (extra) =>
          html`<br /><bdi>${extra.shownName}</bdi> <bdi>${multiply(extra.quantity, quantity)}x</bdi>`,
      )}
    </td>
    <td class="price">
      ${discount ? html`<s>${amount(before)}</s><br />` : ''}${amount(price)}
      ${discount ? html`<br />الخصم ${amount(subtract(price, before))}` : ''}
    </td>
    <td class="tax">${tax ? html`<bdi dir="ltr">${formatAmount(tax)}/${rate}%</bdi>` : amount(0)}</td>
    <td class="total">${discount ? html`<s>${total(before)}</s><br />` : ''}${total(price)}</td>
  </tr>`;
}

function summary(quotation: Quotation, lines: readonly QuotedLine[]): Markup {
  const { totalDiscount, totalTax, totalPriceTaxInclusive } = quotation;
  // No condition is passed, so promotions that have ended count too. The subtotal below adds this
  // sum back: 180 after promotions of 20 is printed as 200.
  const promotions = sumOfPromotions(lines);
  // An empty string becomes null before parsing, and a missing result becomes an empty list, so a
  // quotation without discounts or taxes prints just the totals.
  const discounts = parseJson<QuotationDiscountEntry[]>(quotation.discountsJson || null) ?? [];
  const taxes = parseJson<QuotationTaxEntry[]>(quotation.taxJson || null) ?? [];
  const discountParts = discounts.map(({ discountType, value }) => {
    return { name: discountNames[discountType] ?? discountType, amount: value };
  });
  const taxParts = roundTaxes(
    taxes.map(({ code = '', rate = 0, value }) => ({ name: taxNames[code] ?? code, rate, amount: value })),
    totalTax,
  );
  // `names` and `amounts` fill separate cells, so both must get the same list in the same order.
  // Otherwise, a name would stand beside the wrong amount.
  const names = (parts: readonly { readonly name: string }[]) =>
    parts.map(({ name }) => html`<small>${name}</small>`);
  const amounts = (parts: readonly { readonly amount: number }[]) =>
    parts.map((part) => html`<small>${amount(part.amount)}</small>`);
  // The total quantity includes lines whose product was deleted, although these have no row in the
  // table above.
  return html`<table class="amounts">
    <tr>
      <th>إجمالي الكمية</th>
      <td>${lines.reduce((sum, { quantity }) => add(sum, quantity), 0)}</td>
    </tr>
    <tr class="subtotal">
      <th>الإجمالي غير شامل الضريبة</th>
      <td>${amount(subtotalOf(quotation, promotions))}</td>
    </tr>
    <tr class="discount">
      <th>إجمالي الخصم ${names(discountParts)}</th>
      <td>${amount(totalDiscount)} ${amounts(discountParts)}</td>
    </tr>
    <tr class="promotions">
      <th>العروض الترويجية</th>
      <td>${amount(promotions)}</td>
    </tr>
    <tr class="tax-sum">
      <th>قيمة الضريبة ${names(taxParts)}</th>
      <td>${amount(totalTax)} ${amounts(taxParts)}</td>
    </tr>
    <tr class="grand-total">
      <th>المجموع (شامل الضريبة)</th>
      <td class="value">${amount(totalPriceTaxInclusive)}</td>
    </tr>
  </table>`;
}

/** Formats an amount. Rounds it as the app's pages do, so that the customer sees the same amount on paper. */
function amount(value: number): Markup {
  return html`<bdi dir="ltr">${formatAmount(roundAmount(value))}</bdi>`;
}

function withLineBreaks(text: string): Part {
  // `\r\n` must come first in the pattern, or a Windows line break would count as two breaks. Each
  // line has its own `bdi`, so Arabic and English terms each get their own direction.
  return text.split(/\r\n|\r|\n/).map((line, index) => [index > 0 && html`<br />`, html`<bdi>${line}</bdi>`]);
}
