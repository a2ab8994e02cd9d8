/** What the number of an invoice or a payment is made from. */
export interface DocumentNumberRequest {
  /** When the sale or return was completed. */
  completionDate: Date;
  registerId?: number | null;
  stockLocationId: number;
  isReturn?: boolean;
  /** Made without the back end: the number then also tells the device's documents apart. */
  isOffline?: boolean;
  invoiceNumber?: number;
  paymentNumber?: number;
  /** Name of the zone whose calendar date counts, such as "Asia/Riyadh"; else the device's. */
  timezone?: string | null;
}
