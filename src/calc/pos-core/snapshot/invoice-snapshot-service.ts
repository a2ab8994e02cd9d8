/*
 * Builds the receipt snapshot of a sale from two inputs: the payload with the cart, customer and
 * template settings, and the options with the invoice number, shop, user and payments. Amounts are
 * taken from the cart as already calculated; only the debit total is added up here. Small mapping
 * methods convert the lines, taxes, customer and custom fields, and the assembled object is
 * deep-copied at the end. The class holds no state, so the methods can also be called on their own
 * and in any order.
 */
import { ReceiptTypeConstant } from '../../shared-types/invoice-snapshot-types';
import type { StockLocation } from '../../shared-types/stock-location';
import type { CartLineItem, TaxSummaryEntry } from '../cart/cart-types';
import { PaymentTypeConstant } from '../enums/invoice-enums';
import { withSoldECards } from '../offline-stock/sold-e-cards';
import type {
  CustomerAddress,
  CustomFieldEntry,
  InvoiceSnapshot,
  InvoiceSnapshotLine,
  InvoiceSnapshotOptions,
  InvoiceSnapshotSummary,
  ReceiptSettings,
  SnapshotCustomer,
  SnapshotCustomField,
  SnapshotPayload,
  SnapshotTax,
} from './invoice-snapshot-types';
import { toSnapshotLine } from './to-snapshot-line';

type AddressPart = 'buildingNo' | 'streetName' | 'districtName' | 'city' | 'countryKey';

/** Creates the snapshot of a completed sale: a copy of all data that the receipt shows. */
export class InvoiceSnapshotService {
  /**
   * Reads two payment lists: `payload.payments` has the types needed for the debit total, while
   * `options.payments` is what the snapshot lists as its payments. The caller has to keep the two
   * consistent, because nothing here compares them.
   */
  createInvoiceSnapshot<Settings extends ReceiptSettings>(
    payload: SnapshotPayload<Settings>,
    options: InvoiceSnapshotOptions,
  ): InvoiceSnapshot<Settings> {
    const { cart, templateSettings } = payload;
    // `totalDiscount` is the cart's own discount only; product discounts and promotions appear in
    // `discounts`. Without any debit payment, `totalDebitAmount` is 0.
    const summary: InvoiceSnapshotSummary = {
      total: cart.amountSummary.total,
      subtotal: cart.amountSummary.subtotal,
      totalDiscount: cart.discount.total,
      totalTax: cart.amountSummary.totalTax,
      discounts: cart.discountSummary,
      taxes: this.mapTaxes(cart.taxSummary),
      totalDebitAmount: payload.payments
        .filter(({ type }) => type === PaymentTypeConstant.Debit)
        .reduce((sum, { amount }) => sum + amount, 0),
      totalItems: cart.lineItems.length,
    };
    // `completedAt` is the moment of this call, so the snapshot has to be created when the sale is
    // completed. A missing invoice number becomes an empty string, and an empty `paymentDueDate`
    // leaves `dateOfSupply` undefined rather than creating an invalid date.
    const snapshot: InvoiceSnapshot<Settings> = {
      id: options.invoiceId,
      type: receiptType(templateSettings, options),
      invoiceNumber: options.invoiceNumber ?? '',
      saleInvoiceNumber: options.saleInvoiceNumber,
      orderNumber: options.orderNumber,
      completedAt: new Date(),
      dateOfSupply: payload.paymentDueDate ? new Date(payload.paymentDueDate) : undefined,
      userId: options.userId,
      username: options.username,
      note: payload.notes ?? '',
      merchant: options.merchant,
      merchantLocation: options.merchantLocation,
      customer: this.mapCustomer(payload.customer),
      lineItems: this.mapLineItems(cart.lineItems),
      summary,
      payments: options.payments,
      customFields: this.mapCustomFields(payload.customFieldsData),
      templateSetting: templateSettings,
      templateVersionNumber: options.templateVersionNumber,
      commentImageUrl: templateSettings.commentImage ?? '',
    };
    // Copy all values, so that the receipt stays the same even if the original records change later.
    return structuredClone(snapshot);
  }

  /** Returns the address of a shop on one line. Each missing part leaves an extra space, as in "12 King Fahd   SA". */
  getMerchantAddress(location: Pick<StockLocation, AddressPart>): string {
    // `join` writes `null` and `undefined` as empty text but keeps their separators. Filtering out
    // the missing parts would change the spacing of the result.
    const { buildingNo, streetName, districtName, city, countryKey } = location;
    return [buildingNo, streetName, districtName, city, countryKey].join(' ');
  }

  /**
   * The gift card codes are cut down to the sold ones first, since a cart line can carry more
   * codes than units.
   */
  mapLineItems(lines: readonly CartLineItem[]): InvoiceSnapshotLine[] {
    return withSoldECards(lines).map(toSnapshotLine);
  }

  /**
   * The cart's `total` for a tax is the tax amount itself, and the snapshot calls it `amount`.
   */
  mapTaxes(taxes: readonly TaxSummaryEntry[]): SnapshotTax[] {
    return taxes.map(({ id, name, rate, total }) => ({ amount: total, id, name, rate }));
  }

  /**
   * An empty string means that no customer was chosen, so it gives `undefined`, just like `null`.
   * A national ID may arrive as a number and is stored as a string; an empty one or 0 is left out.
   */
  mapCustomer(customer: SnapshotPayload['customer']): SnapshotCustomer | undefined {
    if (!customer) {
      return undefined;
    }
    return {
      id: customer.id,
      name: customer.name,
      phoneNumber: customer.mobileNumber,
      vatNumber: customer.vatNumber,
      commercialNumber: customer.commercialRegisterNumber,
      nationalId: customer.nationalId ? String(customer.nationalId) : undefined,
      address: customerAddress(customer.address),
      customField: customer.CustomFieldsData ?? [],
    };
  }

  /**
   * A missing list becomes an empty one, and a missing `referenceId` becomes 0, because the
   * snapshot type requires a number.
   */
  mapCustomFields(fields: readonly CustomFieldEntry[] | null | undefined): SnapshotCustomField[] {
    return (fields ?? []).map(({ customFieldId, customFieldJSON, module, referenceId, value }) => ({
      customFieldId,
      customFieldJSON,
      module,
      referenceId: referenceId ?? 0,
      value,
    }));
  }
}

export const invoiceSnapshotService = new InvoiceSnapshotService();

/**
 * A return is tested first, so it gives a credit note even if the shop sells to businesses.
 */
function receiptType(settings: ReceiptSettings, { isReturn }: InvoiceSnapshotOptions): ReceiptTypeConstant {
  if (isReturn) {
    return ReceiptTypeConstant.CreditNote;
  }
  return settings.sellOnB2B ? ReceiptTypeConstant.TaxableInvoice : ReceiptTypeConstant.SimpleTaxableInvoice;
}

/**
 * Returns the customer's address on one line. Joins the parts of the address. An address that is already a string stays
 * the same.
 */
function customerAddress(address: CustomerAddress | string | null | undefined): string | undefined {
  // `null` becomes `undefined` here, while an empty string is returned as it is.
  if (!address || typeof address === 'string') {
    return address ?? undefined;
  }
  const { buildingNumber, streetName, district, city, countryKey } = address;
  // Missing and empty parts are dropped before joining, so no double spaces appear. An address
  // object without any parts gives an empty string, not `undefined`.
  return [buildingNumber, streetName, district, city, countryKey].filter(Boolean).join(' ');
}
