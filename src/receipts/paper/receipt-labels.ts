/**
 * The translated labels of a receipt. They are in the section `receiptTemplate` of the translation files, such as
 * `en.json`.
 */
export interface ReceiptLabels {
  /**
   * Names the texts that the receipt's sections print, already in the language of the receipt.
   * Some are looked up with a value from the sale, as in `labels[type]` and `labels[invoiceType]`,
   * so renaming such a key also affects the data that refers to it.
   */
  readonly address: string;
  /**
   * Follows the time if the hour is below 12, so midnight is "12:00:00" with this label.
   */
  readonly am: string;
  readonly commercialNumber: string;
  readonly creditNote: string;
  readonly customerAddress: string;
  readonly customerCommercialNumber: string;
  readonly customerName: string;
  readonly customerNationalId: string;
  readonly customerPhoneNumber: string;
  readonly customerVatNumber: string;
  readonly dateOfSupply: string;
  readonly debitAmountFromCustomer: string;
  readonly debitAmountPOSInv: string;
  readonly disc: string;
  readonly invoiceDate: string;
  readonly invoiceNumber: string;
  readonly invoiceType: string;
  readonly orderNumber: string;
  readonly otherDiscounts: string;
  readonly paidAmount: string;
  readonly pm: string;
  readonly price: string;
  readonly productName: string;
  readonly promotions: string;
  readonly quantity: string;
  readonly register: string;
  readonly returnInvoice: string;
  readonly saleInvoiceNumber: string;
  readonly salesmanName: string;
  readonly salesNote: string;
  /**
   * Printed after each amount, unless the format has `plainAmounts`.
   */
  readonly sar: string;
  readonly sellInvoice: string;
  readonly simpleTaxableInvoice: string;
  readonly sku: string;
  readonly subtotalTaxExclusive: string;
  readonly tax: string;
  readonly taxableInvoice: string;
  /**
   * Contains no brackets of its own, because the templates add them.
   */
  readonly taxExclusive: string;
  readonly taxInclusive: string;
  readonly termsOfService: string;
  readonly total: string;
  readonly totalDiscount: string;
  readonly totalItems: string;
  readonly totalTax: string;
  readonly username: string;
  readonly vatNumber: string;
  readonly youSaved: string;
}
