import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import type { LocalDatabase } from '../offline/database/local-database';
import { PrintoutSender } from '../printing/printouts/printout-sender';
import { OrdersToPrint } from './orders-to-print';
import type { ReportNote } from './print-notes';

it('if the app is open in several tabs, a receipt or report is printed only once, even if the device’s storage is full', async () => {
  expectInConsole('A print order could not be updated.');
  TestBed.configureTestingModule({ providers: [{ provide: PrintoutSender, useValue: {} }] });
  const [tab, otherTab] = TestBed.runInInjectionContext(() => [new OrdersToPrint(), new OrdersToPrint()]);
  const config = { delete: () => Promise.reject(new Error('The storage is full.')) };
  const database = { name: 'shop', config } as unknown as LocalDatabase;
  const note: ReportNote = { notedAt: 0, report: { id: '1', title: 'Report', page: '' } };
  const printAgain = vi.fn(() => Promise.resolve());

  await new Promise<void>((resolve) => {
    void tab.printOnce(database, note, async (order) => {
      void otherTab.printOnce(database, note, printAgain);
      await order.remember?.([]);
      resolve();
    });
  });
  // The browser handles locks in the background. The first of these calls gives the first tab time to release its lock,
  // and the second one gives the other tab time to get this lock.
  await navigator.locks.query();
  await navigator.locks.query();
  expect(printAgain).not.toHaveBeenCalled();
});
