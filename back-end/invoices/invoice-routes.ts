/*
 * Answers read requests by taking the merchant from the request context, finding stored invoices
 * there and converting them on the way out. Both list routes go through `pageOfInvoices`, so
 * filters, order and paging are the same in both APIs, and only the row format differs. The routes
 * for single invoices and their returns look up the invoice with `invoiceOf`, which ends the
 * request with 404 if there is none.
 */
import { Hono, type Context } from 'hono';
import { numberOf } from '../http/fields';
import { idParam, pageOf, refuse } from '../http/request';
import type { StoredInvoice } from '../sales/invoice-book';
import { olderInvoice } from '../sales/older-invoice';
import type { Identified } from '../sign-in/identified';
import { checkPermission } from '../sign-in/permissions';
import type { Merchant } from '../state';
import { findInvoices } from './invoice-filter';
import { newerInvoice, newerPayments } from './newer-invoice';

/**
 * Routes for reading past sales and refunds. The back end has an older and a newer API, which send the same invoices in
 * different formats.
 */
export function invoiceRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/orders/invoices', (c) => {
      const { rows, total } = pageOfInvoices(c);
      return c.json({ total, result: rows.map((invoice) => olderRow(c.var.merchant, invoice)) });
    })
    .get('/pos/invoices/:id', (c) => c.json(olderInvoice(c.var.merchant, invoiceOf(c, idParam(c)))))
    .get('/pos/invoices/return/:id', (c) => {
      // Check the permission before the lookup, so that a user without it gets the same response
      // whether or not the ID exists.
      checkPermission(c, 'pos.sales_screen.return');
      const { merchant } = c.var;
      const returns = merchant.invoices.returnsOf(invoiceOf(c, idParam(c)));
      return c.json(returns.map((invoice) => olderInvoice(merchant, invoice)));
    })

    .get('/vostane/invoices', (c) => {
      const { rows, total } = pageOfInvoices(c);
      return c.json({ data: rows.map(newerRow), meta: { total } });
    })
    .get('/vostane/invoices/return', (c) => {
      checkPermission(c, 'pos.sales_screen.return');
      const { merchant } = c.var;
      // A missing or non-numeric `invoiceId` becomes 0 and goes through the normal lookup, so the
      // request ends with 404 unless an invoice has that ID.
      const sale = invoiceOf(c, numberOf(c.req.query('invoiceId')) ?? 0);
      const returns = merchant.invoices.returnsOf(sale);
      return c.json({
        data: {
          sellInvoice: newerInvoice(merchant, sale),
          returnInvoices: returns.map((invoice) => newerInvoice(merchant, invoice)),
        },
      });
    });
  return routes;
}

function pageOfInvoices(c: Context<Identified>): { rows: readonly StoredInvoice[]; total: number } {
  checkPermission(c, 'pos.sales_screen.return');
  const found = findInvoices(c.var.merchant.invoices.all(), c.req.query());
  const { offset, limit } = pageOf(c, 10);
  // `total` counts all matches, not just this page: with 25 matches, offset 20 and limit 10, the
  // response has 5 rows and a total of 25.
  return { rows: found.slice(offset, offset + limit), total: found.length };
}

function invoiceOf(c: Context<Identified>, id: number): StoredInvoice {
  return c.var.merchant.invoices.get(id) ?? refuse(404, 'Unknown invoice.');
}

/**
 * Converts the whole invoice and then picks a few fields, so the amounts in a list can't differ
 * from those of the single invoice. Without a customer, the row has no `Customer` key at all.
 */
function olderRow(merchant: Merchant, invoice: StoredInvoice) {
  const { id, invoiceNumber, createdAt, type, totalTaxInclusive, ...whole } = olderInvoice(merchant, invoice);
  const { paymentMethod, paymentStatus, taxation, paidAmount, debitAmount, PaymentToPayableInvoices } =
    whole.PayableInvoice;
  const { customer } = invoice;
  return {
    id,
    invoiceNumber,
    createdAt,
    type,
    totalTaxInclusive,
    ...(customer && { Customer: { id: customer.id, name: customer.name } }),
    PayableInvoice: {
      paymentMethod,
      paymentStatus,
      taxation,
      paidAmount,
      debitAmount,
      PaymentToPayableInvoices,
    },
  };
}

/**
 * Totals are positive here even for returns, so clients must use `isReturn` to tell a refund from
 * a sale.
 */
function newerRow(invoice: StoredInvoice) {
  const { id, number, completedAt, totals, type, customer } = invoice;
  return {
    id,
    invoiceNumber: number,
    createdAt: completedAt.toISOString(),
    total: Math.abs(totals.total),
    isReturn: type === 'POSReturn',
    customerId: customer?.id ?? null,
    invoicePayments: newerPayments(invoice),
  };
}
