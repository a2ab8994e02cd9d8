/*
 * Builds the receipt content for one sale by merging two sources: the cart, notes and template
 * settings from the request, and the numbers, payments, customer and times from the stored
 * invoice. The invoice must therefore be stored first. `withSnapshot` keeps the result on the
 * invoice, so amounts and names stay as they were when the receipt was built.
 */
import { invoiceSnapshotService } from '../../../src/calc/pos-core/snapshot/invoice-snapshot-service';
import type { InvoiceSnapshot } from '../../../src/calc/pos-core/snapshot/invoice-snapshot-types';
import { localTimeText } from '../../calendar';
import type { Merchant } from '../../state';
import { amountOwed, type StoredInvoice } from '../invoice-book';
import { nameOf } from '../older-invoice';
import type { NewerSale } from './read-newer-sale';

/**
 * Creates the content of a sale's receipt. The products are taken from the app's request, and everything else from the
 * stored invoice.
 */
export function snapshotOf(merchant: Merchant, invoice: StoredInvoice, sale: NewerSale): InvoiceSnapshot {
  const { company, locations, registers } = merchant;
  const { userId, salesman, customer, completedAt } = invoice;
  // This is an empty string if the user isn't in the merchant's staff.
  const username = nameOf(merchant, userId);
  // Without a default location, the first one is used. If the merchant has none, the receipt gets
  // the invoice's location ID with an empty name and address.
  const location = locations.find(({ isDefault }) => isDefault) ?? locations[0];
  const register = registers.find(({ id }) => id === invoice.registerId);
  // Any unpaid rest becomes a "Debit" entry after the "Credit" entries. If 60 of 100 is paid and
  // 40 is owed, the entries are Credit 60 and Debit 40.
  const open = amountOwed(invoice);
  const snapshot = invoiceSnapshotService.createInvoiceSnapshot(
    {
      cart: sale.cart,
      payments: [
        ...invoice.payments.map(({ amount }) => ({ type: 'Credit', amount })),
        ...(open > 0 ? [{ type: 'Debit', amount: open }] : []),
      ],
      customer,
      notes: sale.notes,
      paymentDueDate: sale.paymentDueDate,
      templateSettings: sale.templateSettings,
    },
    {
      invoiceId: invoice.id,
      invoiceNumber: invoice.printedNumber ?? invoice.number,
      orderNumber: invoice.orderNumber,
      merchant: {
        id: userId,
        name: company.companyName,
        address: company.companyAddress,
        vatNumber: company.vatNumber,
        commercialNumber: company.commercialRegisterNumber,
        logoUrl: company.logoUrl,
      },
      merchantLocation: {
        id: location?.id ?? invoice.locationId,
        name: location?.name ?? '',
        address: location ? invoiceSnapshotService.getMerchantAddress(location) : '',
        registerId: invoice.registerId,
        registerName: register?.name ?? '',
        salesman: salesman?.name,
        salesmanId: salesman?.id,
      },
      templateVersionNumber: 2,
      userId,
      username,
      payments: invoice.payments.map(({ method, amount, number, paidAt }, position) => ({
        id: position + 1,
        methodId: method.id ?? 0,
        methodName: method.name,
        paymentAmount: amount,
        paymentNumber: number,
        date: paidAt,
        formattedDate: localTimeText(paidAt, company.timezone),
        userId,
        username,
      })),
    },
  );
  // `completedAt` must come after the spread, so that the invoice's time wins over any time in the
  // snapshot. For an offline sale, that is the time the device sent.
  return { ...snapshot, completedAt };
}
