/*
 * Signs the merchant out during the request for the logo's URL and checks that nothing is stored
 * for the next one.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { SessionEvents } from '../core/session/session-events';
import { LocalKey } from '../core/storage/storage-keys';
import { TestTill } from '../payment/till.testing';
import { ReceiptDocuments } from './receipt-documents';

it('if a merchant signs out while the logo is being loaded, the next merchant doesn’t get this logo', async () => {
  expectInConsole('The logo could not be loaded.');
  const till = await TestTill.open();
  till.device.beforeAnswer = (path) => {
    // The sign-out ends the request through `takeUntil`, so `logoUrl()` takes its error path and
    // skips `setItem`.
    if (path === '/api/settings/overview') TestBed.inject(SessionEvents).signedOut.next();
  };
  await TestBed.inject(ReceiptDocuments).prepare();
  expect(localStorage.getItem(LocalKey.logoUrl)).toBeNull();
  await till.close();
});
