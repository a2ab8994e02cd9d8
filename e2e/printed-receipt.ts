/*
 * Finds the last recorded print call of the simulator, parses its HTML inside the browser and
 * hands the figures to the test as plain data.
 */
import type { Page } from '@playwright/test';

interface PrintedReceipt {
  readonly number: string;
  readonly total: number;
  readonly tax: number;
  readonly owed: number;
  readonly paid: readonly number[];
}

/** Waits until a receipt has been printed. Returns the invoice number and the amounts on the latest receipt. */
export async function printedReceipt(page: Page): Promise<PrintedReceipt> {
  // `undefined` keeps `waitForFunction` polling. The object returned once a call is found is
  // truthy, so it ends the wait even if all amounts are 0.
  const printed = await page.waitForFunction(() => {
    const call = window.simulator?.calls.findLast(({ name }) =>
      ['printScreen.open', 'paymentDevice.print'].includes(name),
    );
    if (!call) return undefined;
    const receipt = new DOMParser().parseFromString(String(call.details), 'text/html');
    const amounts = (row: string) =>
      [...receipt.querySelectorAll(`${row} .value`)].map(({ textContent }) => parseFloat(textContent));
    return {
      number: /S\d{8,9}(-[0-9A-F]+)+/.exec(receipt.body.textContent)?.[0] ?? '',
      total: amounts('.grand-total')[0] ?? 0,
      tax: amounts('.total-tax')[0] ?? 0,
      owed: amounts('.debt')[0] ?? 0,
      paid: amounts('.paid-amount'),
    };
  });
  return (await printed.jsonValue()) as PrintedReceipt;
}
