import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { LegacySaleInvoicePayload } from '../../calc/service-common/pos-invoice/sale-request';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { SoldVariant } from '../offline/sold-goods';
import type { TemplateSettings } from '../../core/settings/print-template';
import type { CartRules } from '../../sale/cart/sale-cart';
import type { TemplatePrintJob } from '../../receipts/kitchen-tickets';
import type { PaymentRecord } from '../record/payment-record';
import type { SaleInvoicePayload, SaleInvoiceRequest } from './newer-sale';
import type { SaleFacts } from './sale-facts';

/** A sale on its way to one of the two back ends, the same however often it is sent. */
export type SaleRequest = {
  /** what the back end, and a phone’s terminal, know it by */
  readonly id: string;
  readonly cartId: string;
  readonly registerId: number;
  /** what the customer pays */
  readonly total: number;
  /** what the customer gets back of the cash */
  readonly change: number;
  /** for the kitchen; absent in records of earlier versions */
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

/** What a device has to know to complete an older sale by itself: as it was when the customer paid. */
export interface OlderReceiptFacts
  extends
    Pick<SaleFacts, 'register' | 'customer'>,
    Pick<CartRules, 'taxes' | 'weightUnit' | 'priceConfiguration'> {
  readonly merchant: Pick<MerchantRecord, 'name' | 'companyName' | 'vatNumber'>;
  readonly settings: TemplateSettings;
  /** as the cart knew them: the device may not have them yet; absent in records of earlier versions */
  readonly goods?: readonly SoldVariant[];
}

/** A stored sale. */
export interface SaleAnswer {
  /** as on the receipt */
  readonly number: string;
  /** "Completed", for the older family */
  readonly status?: string;
  readonly invoice: LegacyPosInvoice | InvoiceSnapshot;
}

/** What the device remembers of a sale until it is settled. */
export type SaleRecord = PaymentRecord<SaleRequest, SaleAnswer>;
