/*
 * Turns a shift's report into one HTML string. `registerReportDocument` joins the heading, the
 * general totals and the payments, and hands them to `wholePage` with the fonts and the
 * stylesheet. The table rows come from `head` and `row`, which make one cell from each argument,
 * so the calls decide the number of columns. Nothing is calculated or translated here, so the
 * caller has to pass labels and payment method names in the language of the page.
 */
import style from '../../assets/css/print-register-report.css' with { loader: 'text' };
import logo from '../../assets/images/velmo_logo_login.svg' with { loader: 'dataurl' };
import { html, type Markup, type Part } from '../../receipts/paper/markup';
import { fontStyles } from '../../receipts/paper/receipt-fonts';
import { wholePage } from '../../receipts/paper/whole-page';
import type { ReceiptLanguage } from '../../receipts/record/sale-receipt';
import type { RegisterReport } from '../../registers/register-types';

/**
 * The translated headings and labels of the report that is printed at the end of a shift. Each key is also a key under
 * `registerReport` in the translation files. The only exception is `terminal`, whose text is stored under the top-level
 * key "Terminal".
 */
export type RegisterReportLabels = Readonly<
  Record<
    | 'theRegisterReport'
    | 'userName'
    | 'openedAt'
    | 'closedAt'
    | 'general'
    | 'name'
    | 'quantity'
    | 'amount'
    | 'totalSales'
    | 'taxExclusive'
    | 'returns'
    | 'discounts'
    | 'totalTax'
    | 'numberOfTransactions'
    | 'payments'
    | 'openingBalance'
    | 'adds'
    | 'withdraws'
    | 'postPayments'
    | 'expected'
    | 'counted'
    | 'terminal',
    string
  >
>;

/**
 * Returns the report as an HTML page for narrow receipt paper. All numbers are printed exactly as the back end sends
 * them. If a number is missing, its cell stays empty.
 */
export function registerReportDocument(
  report: RegisterReport,
  labels: RegisterReportLabels,
  language: ReceiptLanguage,
): string {
  const body = html`<body class="vm__receipt thermal">
    ${header(report, labels)} ${general(report, labels)} ${payments(report, labels)}
  </body>`;
  return wholePage(language, labels.theRegisterReport, [fontStyles(language, 'Open Sans'), style], body);
}

/**
 * Names stand in bdi elements, so that an Arabic name on an English page, or the reverse, doesn't
 * reorder the text around it.
 */
function header(
  { companyName, location, register, user }: RegisterReport,
  labels: RegisterReportLabels,
): Markup {
  return html`<header class="vm__receipt-header">
    <div class="vm__receipt-intro">
      <img src="${logo}" alt="" />
      <p class="receipt-report">${labels.theRegisterReport}</p>
      <p class="receipt-heading"><bdi>${companyName}</bdi></p>
      <p><bdi>${location?.name}</bdi> - <bdi>${register?.name}</bdi></p>
      <p>${date(register?.closedAt)}</p>
    </div>
    <table class="vm__receipt-user-info">
      <tr>
        <td colspan="2">${labels.userName}:<br /><bdi>${user?.name}</bdi></td>
      </tr>
      <tr>
        <td>${labels.openedAt}:<br />${date(register?.openedAt)}</td>
        <td>${labels.closedAt}:<br />${date(register?.closedAt)}</td>
      </tr>
    </table>
  </header>`;
}

/**
 * A dash marks a column that doesn't apply: the total tax has no quantity, and the number of
 * transactions has no amount. A missing number leaves its cell empty instead, so the two cases
 * look different on paper.
 */
function general(report: RegisterReport, labels: RegisterReportLabels): Markup {
  const { totalSales, totalReturns, totalDiscounts, totalTax, numberOfTransactions } = report;
  // Passed in an array with its label, so that both share one cell. As a separate argument, it
  // would add a fourth column.
  const taxExclusive = html`<small>(${labels.taxExclusive})</small>`;
  return section(
    labels.general,
    html`<table class="vm__receipt-general-table">
      ${head(labels.name, labels.quantity, labels.amount)}
      ${row([labels.totalSales, taxExclusive], totalSales?.quantity, totalSales?.amount)}
      ${row([labels.returns, taxExclusive], totalReturns?.quantity, totalReturns?.amount)}
      ${row(labels.discounts, totalDiscounts?.quantity, totalDiscounts?.amount)}
      ${row(labels.totalTax, '-', totalTax)} ${row(labels.numberOfTransactions, numberOfTransactions, '-')}
    </table>`,
  );
}

/**
 * The amounts per terminal follow only the payment method whose `id` equals `paymentMethodId`.
 * With two terminals, that method takes up four rows: its own, the terminal heading and one for
 * each terminal. A terminal's amount stands in the column of expected amounts, and its counted
 * cell stays empty.
 */
function payments(report: RegisterReport, labels: RegisterReportLabels): Markup {
  const { openingBalance, adds, withdraws, postPayments, paymentMethods = [], nearpayPayments } = report;
  // Without terminals, this list is empty, and the length check below then leaves out the terminal
  // heading too.
  const terminals = Object.entries(nearpayPayments?.terminals ?? {});
  const amount = (kind: string) => [labels.amount, html`<small>${kind}</small>`];
  return section(
    labels.payments,
    html`<table class="vm__receipt-payment-summary">
        ${row(`${labels.openingBalance}:`, openingBalance)} ${row(`${labels.adds}:`, adds)}
        ${row(`${labels.withdraws}:`, withdraws)} ${row(`${labels.postPayments}:`, postPayments)}
      </table>
      <table class="vm__receipt-general-table">
        ${head(labels.name, amount(labels.expected), amount(labels.counted))}
        ${paymentMethods.map(({ id, name, expected, counted }) => [
          row(html`<bdi>${name}</bdi>`, expected, counted),
          id === nearpayPayments?.paymentMethodId &&
            terminals.length > 0 && [
              head(labels.terminal, '', ''),
              ...terminals.map(([terminalId, taken]) => row(terminalId, taken, '')),
            ],
        ])}
      </table>`,
  );
}

function section(heading: string, content: Markup): Markup {
  return html`<section class="vm__receipt-section">
    <h2 class="section-heading">${heading}</h2>
    ${content}
  </section>`;
}

/**
 * An empty string still makes a cell, so the terminal heading keeps the three columns of its
 * table.
 */
function head(...cells: readonly Part[]): Markup {
  return html`<tr>
    ${cells.map((cell) => html`<th>${cell}</th>`)}
  </tr>`;
}

function row(...cells: readonly Part[]): Markup {
  return html`<tr>
    ${cells.map((cell) => html`<td>${cell}</td>`)}
  </tr>`;
}

/**
 * Prints the time as received, without converting its format or time zone. The fixed direction
 * keeps its parts in order on an Arabic page.
 */
function date(text: string | undefined): Markup {
  return html`<bdi dir="ltr" class="date">${text}</bdi>`;
}
