import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { LegacySaleInvoicePayload } from '../../calc/service-common/pos-invoice/sale-request';
import type { LegacyPosInvoice } from '../../invoices/legacy-pos-invoice';
import type { SaleInvoicePayload } from './newer-sale';

/** A sale on its way to one of the two back ends, the same however often it is sent. */
export type SaleRequest = {
  readonly registerId: number;
  /** what the customer pays */
  readonly total: number;
} & (
  | { readonly family: 'older'; readonly body: LegacySaleInvoicePayload }
  | { readonly family: 'newer'; readonly body: SaleInvoicePayload }
);

/** A stored sale. */
export interface SaleAnswer {
  /** as on the receipt */
  readonly number: string;
  /** "Completed", for the older family */
  readonly status?: string;
  readonly invoice: LegacyPosInvoice | InvoiceSnapshot;
}
