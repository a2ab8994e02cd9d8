import { liveQuery } from 'dexie';
import { from, type Observable, switchMap } from 'rxjs';
import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { VariantToInvoice } from '../../calc/service-common/pos-invoice/invoice-row';
import { posInvoiceCalculationService as money } from '../../calc/service-common/pos-invoice/pos-invoice-calculation-service';
import { LocalDatabase } from '../database/local-database';

/** A sale that hasn't been uploaded to the back end yet. */
export interface WaitingSale {
  /** The invoice number on the receipt. */
  readonly number: string;
  readonly amount: number;
}

/**
 * The fields that `waitingSales` reads from an offline sale. There are two types, because the back end's older and
 * newer API use different formats.
 */
interface OlderRow {
  readonly registerId: number;
  readonly displayInvoiceNumber: string;
  readonly variantToInvoices?: readonly VariantToInvoice[];
}
interface NewerRow {
  readonly registerId: number;
  readonly snapshot: Pick<InvoiceSnapshot, 'invoiceNumber' | 'summary'>;
}

/**
 * The register's sales that haven't been uploaded yet. Emits the current list on subscription, and a new list after
 * every change.
 */
export function waitingSales(registerId: number): Observable<readonly WaitingSale[]> {
  return from(LocalDatabase.getDB()).pipe(
    switchMap(({ sell, sales }) =>
      liveQuery(async () => {
        const waiting: WaitingSale[] = [];
        // Read the sales one after the other, because reading many at once would block the page.
        await sell.each((row) => {
          const sale = row as OlderRow;
          if (sale.registerId === registerId) waiting.push(olderSale(sale));
        });
        await sales.each((row) => {
          const sale = row as NewerRow;
          if (sale.registerId === registerId) waiting.push(newerSale(sale));
        });
        return waiting;
      }),
    ),
  );
}

function olderSale({ displayInvoiceNumber, variantToInvoices: lines = [] }: OlderRow): WaitingSale {
  const total = money.add(money.calculateSubtotalTaxExclusive(lines), money.calculateTotalTax(lines));
  return { number: displayInvoiceNumber, amount: money.roundTo2Decimals(total) };
}

function newerSale({ snapshot }: NewerRow): WaitingSale {
  return { number: snapshot.invoiceNumber, amount: snapshot.summary.total };
}
