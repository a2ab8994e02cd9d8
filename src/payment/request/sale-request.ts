import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { LegacySaleInvoicePayload } from '../../calc/service-common/pos-invoice/sale-request';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { TemplateSettings } from '../../core/settings/print-template';
import type { TemplatePrintJob } from '../../receipts/kitchen-tickets';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { CartRules } from '../../sale/cart/sale-cart';
import type { SoldVariant } from '../offline/sold-variant';
import type { PaymentRecord } from '../record/payment-record';
import type { SaleInvoicePayload, SaleInvoiceRequest } from './newer-sale';
import type { SaleFacts } from './sale-facts';

/** The request for a sale, in the format of the back end's older or newer API. Each retry sends the same request. */
export type SaleRequest = {
  /** The ID of the sale. Both the back end and the card terminal on the phone use it. */
  readonly id: string;
  readonly cartId: string;
  readonly registerId: number;
  readonly total: number;
  /** The change that the customer gets back in cash. */
  readonly change: number;
  /** The kitchen tickets. This field is missing in requests that were stored by an earlier version of the app. */
  readonly tickets?: readonly TemplatePrintJob[];
} & (
  | {
      readonly family: 'older';
      readonly body: LegacySaleInvoicePayload;
      readonly receipt: OlderReceiptFacts;
    }
  | {
      readonly family: 'newer';
      readonly body: SaleInvoicePayload;
      readonly receipt: Pick<SaleInvoiceRequest, 'options' | 'timezone'>;
    }
);

/**
 * The data from which the device creates the invoice of an offline sale, in the format of the back end's older API. The
 * data is stored with the request, so that later changes to settings or taxes don't affect this sale.
 */
export interface OlderReceiptFacts
  extends
    Pick<SaleFacts, 'register' | 'customer'>,
    Pick<CartRules, 'taxes' | 'weightUnit' | 'priceConfiguration'> {
  readonly merchant: Pick<MerchantRecord, 'name' | 'companyName' | 'vatNumber'>;
  readonly settings: TemplateSettings;
  /**
   * The products in the cart. When the app completes a sale offline, it takes the product details from here if the
   * device's database doesn't have the product yet. Missing in requests that an earlier version of the app stored.
   */
  readonly goods?: readonly SoldVariant[];
}

/** The back end's response after it has stored a sale. */
export interface SaleAnswer {
  /** The invoice number on the receipt. */
  readonly number: string;
  /** The status of the invoice, such as "Completed". Only the older of the back end's two APIs sends it. */
  readonly status?: string;
  readonly invoice: LegacyPosInvoice | InvoiceSnapshot;
}

export type SaleRecord = PaymentRecord<SaleRequest, SaleAnswer>;
