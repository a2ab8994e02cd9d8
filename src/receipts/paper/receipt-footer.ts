/*
 * Creates the end of a sale receipt from a list of part names that the format supplies. Each name
 * selects a function in `footParts`, and the order of the list is the order on paper. A function
 * whose setting, text or picture is missing returns an empty value, for which `html` prints
 * nothing.
 */
import type { SaleReceipt } from '../record/sale-receipt';
import { html, type Markup, type Part } from './markup';
import type { ReceiptContext } from './receipt-context';
import { qrCodePicture } from './receipt-header';

export type FootPart = keyof typeof footParts;

export function receiptFooter(
  receipt: SaleReceipt,
  context: ReceiptContext,
  foot: readonly FootPart[],
): Markup {
  return html`<footer class="footer">${foot.map((name) => footParts[name](receipt, context))}</footer>`;
}

/**
 * `satisfies` checks the functions but keeps the exact keys. With a `Record<string, …>`
 * annotation, `FootPart` would accept every string, and a misspelled name would fail only when
 * printing.
 */
const footParts = {
  note: ({ note }, { settings, labels }) =>
    settings.salesNote &&
    note &&
    html`<div class="sales-note">
      <b>${labels.salesNote}:</b>
      <p class="preserve-newlines" dir="auto">${note}</p>
    </div>`,
  barcode: ({ invoiceNumber }, { pictures }) =>
    pictures.barcode && html`<img class="bar-code" src="${pictures.barcode}" alt="${invoiceNumber}" />`,
  store: ({ merchantLocation: { name, address } }) =>
    html`<p class="store-location"><bdi>${name}</bdi><br /><bdi>${address}</bdi></p>`,
  qrCode: (_, { pictures }) => pictures.qrCode && qrCodePicture(pictures.qrCode),
  thankYou: (_, { pictures }) => pictures.thankYou && picture(pictures.thankYou),
  commentImage: (_, { pictures }) => pictures.comment && picture(pictures.comment),
  comment: (_, { settings }) =>
    settings.showComment &&
    settings.comment &&
    html`<p class="preserve-newlines" dir="auto">${settings.comment}</p>`,
  // The setting only switches the terms on. The printed text is the translated label.
  terms: (_, { settings, labels }) =>
    settings.termsOfService && html`<p class="terms">${labels.termsOfService}</p>`,
} satisfies Record<string, (receipt: SaleReceipt, context: ReceiptContext) => Part>;

function picture(source: string): Markup {
  return html`<img class="closing-picture" src="${source}" alt="" />`;
}
