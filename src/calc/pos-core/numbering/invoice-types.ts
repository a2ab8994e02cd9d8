/** The values from which the number of an invoice or a payment is built. */
export interface DocumentNumberRequest {
  completionDate: Date;
  registerId?: number | null;
  stockLocationId: number;
  isReturn?: boolean;
  /** If true, the number gets an extra part, because two offline devices could otherwise create the same number. */
  isOffline?: boolean;
  invoiceNumber?: number;
  paymentNumber?: number;
  /** The time zone for the date in the number, such as "Asia/Riyadh". The default is the time zone of the device. */
  timezone?: string | null;
}
