/*
 * Creates the top of a receipt: centre-piece parts such as the title first, then columns of
 * labelled fields. The format chooses both by name, and each name selects a function in
 * `headParts` or `fields` that receives the receipt and the context. Fields with a plain value go
 * through `field`, which drops the label if the value is empty. Whatever a function leaves out
 * becomes empty text, so a column can tell whether anything remains in it.
 */
import type { KitchenReceipt, ReceiptCustomer, ReceiptField } from '../record/sale-receipt';
import { html, type Markup, type Part } from './markup';
import type { ReceiptContext } from './receipt-context';
import { receiptDay, receiptTime } from './receipt-time';

/**
 * Takes a `KitchenReceipt`, because the header is printed on kitchen tickets too. A part can
 * therefore use only data that both kinds of receipt have.
 */
type PartMaker = (receipt: KitchenReceipt, context: ReceiptContext) => Part;

export type HeadPart = keyof typeof headParts;
export type FieldName = keyof typeof fields;

export function receiptHeader(
  receipt: KitchenReceipt,
  context: ReceiptContext,
  {
    head,
    columns,
  }: { readonly head: readonly HeadPart[]; readonly columns: readonly (readonly FieldName[])[] },
): Markup {
  // The fields of a column are joined into one `Markup` first, because `column` has to look at
  // their combined text.
  return html`<div class="thermal-head">${head.map((name) => headParts[name](receipt, context))}</div>
    <div class="header-section">
      ${columns.map((names) => column(html`${names.map((name) => fields[name](receipt, context))}`))}
    </div>`;
}

/** Creates a column of the header. A column without fields is left out, so that the other columns can use its space. */
function column(content: Markup): Part {
  // If all fields are left out, the text is an empty string, which is falsy. This works only
  // because the caller's template has nothing around its `${…}`: a single space there would keep
  // the empty column.
  return content.text && html`<div class="header-col">${content}</div>`;
}

export function qrCodePicture(source: string): Markup {
  return html`<img class="qr-code" src="${source}" alt="" />`;
}

const headParts = {
  logo: ({ merchant }, { pictures }) =>
    pictures.logo && html`<img class="company-logo" src="${pictures.logo}" alt="${merchant.name}" />`,
  title: ({ type }, { labels }) => html`<h1 class="receipt-title">${labels[type]}</h1>`,
  merchant: (receipt) =>
    html`<p class="grocery-info">
      <b class="grocery-name"><bdi>${receipt.merchant.name}</bdi></b
      ><br />${placeOf(receipt)}
    </p>`,
  time: ({ completedAt }, { labels }) =>
    html`<p class="receipt-date"><bdi>${receiptTime(completedAt, labels)}</bdi></p>`,
  // Compares with `undefined` instead of testing for a truthy value, so that an order number of 0
  // is still printed.
  orderNumber: ({ orderNumber }, { settings, labels }) =>
    settings.orderNumberEnabled &&
    orderNumber !== undefined &&
    html`<p class="orderNumber">
      <span class="orderNumber-heading">${labels.orderNumber}</span>
      <b class="orderNumber-value">${orderNumber}</b>
    </p>`,
} satisfies Record<string, PartMaker>;

/**
 * The order of these entries doesn't matter, since the format's `columns` decide what is printed
 * where. Renaming a key changes `FieldName`, so the formats must change with it.
 */
const fields = {
  // The merchant's name takes the place of the label here, and the location and register are the
  // value.
  place: (receipt) => field(receipt.merchant.name, placeOf(receipt)),
  address: ({ merchant }, { settings, labels }) =>
    settings.address && field(labels.address, merchant.address),
  vatNumber: ({ merchant }, { labels }) => field(labels.vatNumber, merchant.vatNumber),
  commercialNumber: ({ merchant }, { settings, labels }) =>
    settings.commercialNumber && field(labels.commercialNumber, merchant.commercialNumber),
  invoiceNumber: ({ invoiceNumber }, { labels }) =>
    field(labels.invoiceNumber, withoutLineBreak(invoiceNumber)),
  // The number is tested here, because `field` can't do it: `withoutLineBreak` returns an object,
  // which is truthy even if its text is empty.
  saleInvoiceNumber: ({ saleInvoiceNumber }, { settings, labels }) =>
    settings.displaySellInvoiceNumberInReturnReceipt &&
    saleInvoiceNumber &&
    field(labels.saleInvoiceNumber, withoutLineBreak(saleInvoiceNumber)),
  register: ({ merchantLocation }, { labels }) => field(labels.register, merchantLocation.registerName),
  invoiceDate: ({ completedAt }, { labels }) =>
    field(labels.invoiceDate, withoutLineBreak(receiptTime(completedAt, labels))),
  // The date is optional, and `receiptDay` needs a real `Date`, so it has to be tested before it
  // is formatted.
  dateOfSupply: ({ dateOfSupply }, { settings, labels }) =>
    settings.dateOfSupply && dateOfSupply && field(labels.dateOfSupply, receiptDay(dateOfSupply)),
  // The invoice type is also the key of its label, so each possible type needs an entry of the
  // same name in `ReceiptLabels`.
  invoiceType: ({ invoiceType }, { labels }) => field(labels.invoiceType, labels[invoiceType]),
  customFields: ({ customFields }, { translate }) => ownFields(customFields, translate),
  qrCode: (_, { pictures }) => pictures.qrCode && qrCodePicture(pictures.qrCode),

  username: ({ username }, { labels }) => field(labels.username, username),
  // Both settings must be on. If either is off, the salesman isn't printed.
  salesman: ({ merchantLocation }, { settings, labels }) =>
    settings.salesmanInvoice &&
    settings.salesmanReceipt &&
    field(labels.salesmanName, merchantLocation.salesman),
  // A sale without a customer gives `undefined` here, and `field` then leaves out the label as
  // well.
  customerName: ({ customer }, { settings, labels }) =>
    settings.customerName && field(labels.customerName, customer?.name),
  customerPhoneNumber: ({ customer }, { settings, labels }) =>
    settings.customerPhoneNumber && field(labels.customerPhoneNumber, customer?.phoneNumber),
  customerVatNumber: ({ customer }, { settings, labels }) =>
    settings.customerVATNumber && field(labels.customerVatNumber, customer?.vatNumber),
  customerIdentifier: ({ customer }, context) => customer && identifierOf(customer, context),
  customerAddress: ({ customer }, { settings, labels }) =>
    settings.customerLocation && field(labels.customerAddress, customer?.address),
  customerFields: ({ customer }, { translate }) => customer && ownFields(customer.customField, translate),
} satisfies Record<string, PartMaker>;

/**
 * Creates a field with its label. A field without a value is left out, because a label alone would confuse the
 * customer.
 */
function field(label: string, value: Markup | string | undefined): Part {
  // Covers an empty string as well as `undefined`.
  if (!value) return undefined;
  return html`<p class="labels-column">
    <span class="column-head">${label}:</span> <bdi class="column-value">${value}</bdi>
  </p>`;
}

/**
 * Prevents a line break within the value. If an invoice number were split at a hyphen, it would look like two numbers.
 * If a date were split, its year might seem to be missing.
 */
function withoutLineBreak(value: string): Markup {
  return html`<span class="one-piece">${value}</span>`;
}

/**
 * Each name has its own `bdi`, so that an Arabic name next to a Latin one can't change the order
 * of the two around the hyphen.
 */
function placeOf({ merchantLocation: { name, registerName } }: KitchenReceipt): Markup {
  return html`<bdi>${name}</bdi> - <bdi>${registerName}</bdi>`;
}

/**
 * Prints at most one identifier, the one that the settings select. An unset or different type
 * prints nothing, even if the customer has both numbers.
 */
function identifierOf(customer: ReceiptCustomer, { settings, labels }: ReceiptContext): Part {
  if (!settings.customerAdditionalIdentifier) return undefined;
  switch (settings.customerIdentifierType) {
    case 'customerCommercialNumber':
      return field(labels.customerCommercialNumber, customer.commercialNumber);
    case 'customerNationalId':
      return field(labels.customerNationalId, customer.nationalId);
    default:
      return undefined;
  }
}

/**
 * Only the name is translated. The value is printed as it was entered, and an entry with an empty
 * value is left out.
 */
function ownFields(entries: readonly ReceiptField[], say: ReceiptContext['translate']): Part {
  return entries.map(({ name, value }) => field(say(name), value));
}
