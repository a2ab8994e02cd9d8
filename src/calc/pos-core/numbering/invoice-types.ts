/** The values from which the number of an invoice or a payment is built. */
export interface DocumentNumberRequest {
  completionDate: Date;
  registerId?: number | null;
  stockLocationId: number;
  isReturn?: boolean;
  /**
   * Whether the sale or return was made offline. If so, the numbers of the invoice and its payments get an extra part,
   * because two offline devices could otherwise create the same number.
   */
  isOffline?: boolean;
  invoiceNumber?: number;
  paymentNumber?: number;
  /**
   * The time zone for the date that is part of the invoice number, such as "Asia/Riyadh". The default is the time zone
   * of the device.
   */
  timezone?: string | null;
}
