/*
 * Builds the complete HTML text of a sale receipt or a kitchen ticket. Both functions first create
 * a `ReceiptContext`, because the functions for the sections read the settings, labels and money
 * formatter from it. The finished sections then go to `documentOf`, which wraps them in a body and
 * adds the fonts and styles.
 */
import newerStyle from '../../assets/css/print-new-pos-receipt.css' with { loader: 'text' };
import style from '../../assets/css/print-pos-receipt.css' with { loader: 'text' };
import { AmountFormatPipe } from '../../core/money/amount-format-pipe';
import { formatAmount } from '../../core/money/money-helpers';
import type { KitchenReceipt, ReceiptLanguage, SaleReceipt } from '../record/sale-receipt';
import type { Format } from './formats';
import { html, type Markup, type Part } from './markup';
import type { ReceiptContext } from './receipt-context';
import { fontStyles } from './receipt-fonts';
import { receiptFooter } from './receipt-footer';
import { receiptHeader } from './receipt-header';
import { receiptLines } from './receipt-lines';
import { receiptSummary } from './receipt-summary';
import { wholePage } from './whole-page';

const DEFAULT_TEXT_SIZE = 13;
const shortAmounts = new AmountFormatPipe();

/** The texts and pictures that a receipt needs in addition to the data of the sale. */
export type ReceiptResources = Pick<ReceiptContext, 'labels' | 'translate' | 'pictures'>;

/**
 * Creates the HTML document of a receipt. The document includes all styles, fonts and pictures, so that it can be
 * printed without loading other files.
 */
export function saleReceiptDocument(
  receipt: SaleReceipt,
  format: Format,
  resources: ReceiptResources,
): string {
  const context = contextOf(receipt, format, resources);
  // If `displaySectionC` is false or unset, `html` prints nothing in its place. The summary and
  // the whole footer then disappear together, whatever `format.foot` lists.
  return documentOf(receipt.language, context, format, [
    section('A', receiptHeader(receipt, context, format)),
    section('B', receiptLines(receipt, context)),
    context.settings.displaySectionC && [
      section('C', receiptSummary(receipt, context)),
      receiptFooter(receipt, context, format.foot),
    ],
  ]);
}

/**
 * Has the same header and product table as a sale receipt, but neither summary nor footer. The
 * template settings still decide whether the table shows prices.
 */
export function kitchenTicketDocument(
  receipt: KitchenReceipt,
  format: Format,
  resources: ReceiptResources,
): string {
  const context = contextOf(receipt, format, resources);
  return documentOf(receipt.language, context, format, [
    section('A', receiptHeader(receipt, context, format)),
    section('B', receiptLines(receipt, context)),
  ]);
}

function contextOf(
  { templateSetting }: KitchenReceipt,
  { isWide = false, plainAmounts }: Format,
  resources: ReceiptResources,
): ReceiptContext {
  return {
    ...resources,
    settings: templateSetting,
    isWide,
    // Returns `Markup`, so that callers can nest an amount in their own templates without escaping
    // it twice. `dir="ltr"` keeps a minus sign to the left of the digits in Arabic text.
    money: (amount) =>
      plainAmounts
        ? html`<span class="amount"><bdi dir="ltr">${formatAmount(amount)}</bdi></span>`
        : html`<span class="amount"
            ><bdi dir="ltr">${shortAmounts.transform(amount)}</bdi> ${resources.labels.sar}</span
          >`,
  };
}

function section(letter: string, content: Markup): Markup {
  return html`<section class="receipt-section" data-label="${letter}">${content}</section>`;
}

function documentOf(
  language: ReceiptLanguage,
  { settings }: ReceiptContext,
  { className, latinFont }: Format,
  content: Part,
): string {
  // An unset or non-numeric size becomes `NaN`, and an empty one becomes 0. Both are falsy, so 13
  // is used instead, while "16" gives 16.
  const textSize = Number(settings.textSize) || DEFAULT_TEXT_SIZE;
  const body = html`<body class="receipt-area ${className}" style="--text-size: ${textSize}px">
    ${content}
  </body>`;
  // `wholePage` joins the styles in this order and doesn't escape them. Where two rules are
  // equally specific, the one in `newerStyle` wins because it comes last.
  return wholePage(language, 'Your Invoice', [fontStyles(language, latinFont), style, newerStyle], body);
}
