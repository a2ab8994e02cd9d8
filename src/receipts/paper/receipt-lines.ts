import type { KitchenReceipt, ReceiptLine } from '../record/sale-receipt';
import { html, type Markup, type Part } from './markup';
import type { ReceiptContext } from './receipt-context';

interface Column {
  readonly className: string;
  readonly head: Part;
  readonly cell: (line: ReceiptLine) => Part;
  /**
   * Creates the cell for an extra, such as cheese on a burger. Each extra has its own row below the product. If this
   * function is missing, the cell is empty.
   */
  readonly extra?: (extra: ReceiptLine['extras'][number]) => Part;
}

export function receiptLines({ lineItems }: KitchenReceipt, context: ReceiptContext): Markup {
  const columns = columnsOf(context);
  const cells = (contentOf: (column: Column) => Part) =>
    columns.map((column) => html`<td class="${column.className}">${contentOf(column)}</td>`);
  return html`<table class="invoice-table">
    <thead>
      <tr>
        ${columns.map(({ className, head }) => html`<th class="${className}">${head}</th>`)}
      </tr>
    </thead>
    ${lineItems.map(
      (line) =>
        html`<tbody>
          <tr class="body-row">
            ${cells(({ cell }) => cell(line))}
          </tr>
          ${line.extras.map(
            (extra) =>
              html`<tr class="extras-case">
                ${cells((column) => column.extra?.(extra))}
              </tr>`,
          )}
        </tbody>`,
    )}
  </table>`;
}

function columnsOf(context: ReceiptContext): Column[] {
  const { settings, isWide, labels, money } = context;
  const showsTotal = settings.totalTaxInclusive ?? settings.includeTotal ?? false;
  const showsTotalWithoutTax = settings.totalTaxExclusive ?? false;
  // Narrow paper has room for only one column with totals. If the receipt shows the totals both with and without tax,
  // this column contains the total with tax and, below it, the total without tax.
  const showsBoth = !isWide && showsTotal && showsTotalWithoutTax;
  const columns: (Column | false | undefined)[] = [
    { className: 'quantity', head: labels.quantity, cell: ({ quantity }) => quantityText(quantity) },
    {
      className: 'product-name-sku',
      head: settings.skuBarcode ? `${labels.productName} / ${labels.sku}` : labels.productName,
      cell: (line) => product(line, context),
      extra: ({ quantity, name }) => html`${quantityText(quantity)} <bdi>${name}</bdi>`,
    },
    settings.includePrice && {
      className: 'product-price',
      head: withNote(labels.price, labels.taxExclusive),
      cell: (line) => unitPrice(line, context),
      extra: ({ price }) => money(price),
    },
    isWide &&
      (settings.tax || settings.taxPercentage) && {
        className: 'product-tax',
        head: labels.tax,
        cell: (line) => taxOf(line, context),
      },
    showsTotalWithoutTax &&
      (isWide || !showsTotal) && {
        className: 'product-total',
        head: withNote(labels.total, labels.taxExclusive),
        cell: ({ totalTaxExc }) => money(totalTaxExc),
      },
    showsTotal && {
      className: 'product-total',
      head: [withNote(labels.total, labels.taxInclusive), showsBoth && note(labels.taxExclusive)],
      cell: ({ total, totalTaxExc }) => [
        money(total),
        showsBoth && html`<small class="column-sub-title">${money(totalTaxExc)}</small>`,
      ],
    },
  ];
  return columns.filter((column) => column !== false && column !== undefined);
}

/**
 * Returns a quantity as the receipt shows it: 2 becomes "2x", and a returned quantity becomes "-2x". The minus sign
 * stays to the left of the number, even in Arabic.
 */
function quantityText(quantity: number): Markup {
  return html`<bdi dir="ltr">${quantity}x</bdi>`;
}

function withNote(head: string, text: string): Markup {
  return html`${head} ${note(text)}`;
}

function note(text: string): Markup {
  return html`<small class="column-sub-title">(${text})</small>`;
}

function product(line: ReceiptLine, context: ReceiptContext): Part {
  const { settings, isWide, labels, money } = context;
  const showsTax = !isWide && (settings.tax || settings.taxPercentage);
  return [
    html`<bdi class="variant-name">${line.name}</bdi>`,
    settings.weightUnit && line.unit && ` (${line.unit})`,
    settings.skuBarcode && detail(line.sku),
    settings.promotion && line.promotion && detail([line.promotion.name, ': ', money(line.promotion.amount)]),
    showsTax && detail([labels.tax, ': ', taxOf(line, context)]),
    contents(line, settings).map(detail),
  ];
}

function detail(content: Part): Markup {
  return html`<div class="sku"><bdi>${content}</bdi></div>`;
}

/**
 * Lists the details of a line, such as serial numbers or the contents of a pack. Each detail is printed below the
 * product's name.
 */
function contents(line: ReceiptLine, settings: ReceiptContext['settings']): Part[] {
  const packs = settings.packRateMainProduct ? line.packs : [];
  // If the receipt lists the contents of a pack, print their serial numbers too, even if the setting for serial numbers
  // is off. The serial numbers show which units were in the pack.
  const serials = settings.serialNumber || packs.length > 0 ? line.serials : [];
  return [
    ...line.eCards.map(({ code }, position) => `N${position}: ${code}`),
    ...packs.map(({ rate, name }) => `${rate} - ${name}`),
    ...(settings.compositeChilds ? line.composites : []).map(({ quantity, name }) => `${quantity} ${name}`),
    ...serials.map(({ sno, trackNo }) => `S${sno}: ${trackNo}`),
    ...(settings.batchNumberBatchQty ? line.batches : []).map(
      ({ sno, trackNo, quantity }) => `B${sno}: ${quantity}x ${trackNo}`,
    ),
    ...line.customFields.map(({ name, value }) => `${name}: ${value}`),
  ];
}

function unitPrice(line: ReceiptLine, { settings, labels, money }: ReceiptContext): Part {
  const [before, after] = [money(line.price), money(line.priceAfterPromoOrDiscount)];
  return [
    before.text !== after.text && html`<s>${before}</s><br />`,
    html`<b>${after}</b>`,
    settings.discount &&
      line.discountAmount !== 0 &&
      html`<div class="total-discount">
        ${labels.disc}:<span class="one-piece">- ${money(line.discountAmount)}</span>
      </div>`,
  ];
}

/** Formats the tax as "3.91 / 15%", or only the amount or the rate, depending on the settings. */
function taxOf({ taxAmount, taxRate }: ReceiptLine, { settings, money }: ReceiptContext): Part {
  return [
    settings.tax && (taxAmount === 0 ? '-' : money(taxAmount)),
    settings.tax && settings.taxPercentage && ' / ',
    settings.taxPercentage && html`<bdi dir="ltr">${taxRate}%</bdi>`,
  ];
}
