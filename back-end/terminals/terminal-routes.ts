/*
 * Lets a shop apply for card terminals, links a terminal to the signed-in user, and shows card
 * payments as JSON or as a web page. The linked terminal is stored in `terminalOfUser`, from which
 * later phone payments take their terminal ID. Both ways to view a payment search the stored
 * invoices and format the result with `receiptOf`, so they agree on the terminal, the amount and
 * the approval code. The JSON route searches one merchant, and the page searches all of them.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { html } from 'hono/html';
import { localTimeText } from '../calendar';
import { isFields, textOf } from '../http/fields';
import { bodyOf, refuse } from '../http/request';
import type { StoredPayment } from '../sales/invoice-book';
import type { Identified } from '../sign-in/identified';
import type { BackEnd, Merchant } from '../state';
import { reachStage } from './card-terminals';

/** The API with which a shop applies for card terminals, connects a terminal and reads its card receipts. */
export function terminalRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/payments/nearpay/terminals', (c) => {
      const { terminals, terminalMerchantId } = c.var.merchant;
      // The ID is missing until `reachStage` records the last stage, which also creates the
      // terminals.
      if (terminalMerchantId === undefined) refuse(403, 'This shop has no card terminals.');
      const tid = c.req.query('tid');
      // With a `tid`, the terminal is returned whether or not it is connected. Without one, or
      // with an empty one, only terminals that aren't connected are listed.
      const found = terminals.filter((one) => (tid ? one.tid === tid : !one.isConnected));
      return c.json({
        terminals: found.map(({ id, tid: number, isConnected, merchantName }) => ({
          id,
          tid: number,
          is_connected: isConnected,
          ...(merchantName !== undefined && { merchant: { name: merchantName } }),
        })),
      });
    })
    .post('/payments/nearpay/auth', async (c) => {
      const { merchant, user } = c.var;
      const tid = textOf((await bodyOf(c)).terminal_id);
      const terminal = merchant.terminals.find((one) => one.tid === tid);
      if (!terminal) refuse(404, 'This terminal does not belong to your shop.');
      // Replaces the user's previous terminal. `terminalFacts` copies the ID into each new
      // `SoftPos` payment, so earlier payments keep the terminal on which they were made.
      merchant.terminalOfUser.set(user.id, terminal.tid);
      return c.json({ token: `terminal-${terminal.tid}-${randomUUID()}` });
    })
    .get('/payments/nearpay/transactions/:id', (c) => {
      const { merchant } = c.var;
      // Only the user's own merchant is searched, so a transaction of another shop gives 404.
      const payment = cardPayments(merchant).find(({ transactionId }) => transactionId === c.req.param('id'));
      if (!payment) refuse(404, 'Unknown transaction.');
      const { tid, scheme, amount, approvalCode } = receiptOf(payment);
      return c.json({
        transaction: {
          receipts: [
            {
              tid,
              card_scheme: { name: { english: scheme } },
              amount_authorized: { value: amount },
              approval_code: { value: approvalCode },
            },
          ],
        },
      });
    })
    .post('/payments/nearpay/request', async (c) => {
      const { merchant } = c.var;
      const { eventName, eventData } = await bodyOf(c);
      const data = isFields(eventData) ? eventData : {};
      // The body names the shop as well, and it has to be the shop of the signed-in user. If
      // `eventData` isn't an object with fields, `schemaName` is missing and the request is
      // refused.
      if (data.schemaName !== merchant.schemaName) refuse(403, 'This is not your shop.');
      if (eventName === 'request_submit') {
        // Only an explicit `false` leads to the bank account stage. If the field is missing, the
        // shop counts as having an account.
        reachStage(merchant, data.hasBankAccount === false ? 'need a bank account' : 'documents requested');
      } else if (eventName !== 'request_retrieve') refuse(400, 'Unknown request.');
      // Both events return the full history, oldest first. After a submit, it already includes the
      // stage that was just recorded.
      const deals = merchant.deals.map(({ dealStage, at }) => {
        const time = at.toISOString();
        return { dealStage, updatedAt: time, date: time };
      });
      return c.json({ data: deals });
    });
  return routes;
}

/**
 * Simulates the website on which the vendor of the card terminals shows card receipts. Anyone who knows the ID of a
 * receipt can open it.
 */
export function terminalVendorRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.get('/ui/receipt/:id', (c) => {
    // The URL contains only the receipt's ID, so the merchant has to be found by searching. The
    // state is read on each request, because a reset replaces it.
    for (const merchant of backEnd.state.merchants.values()) {
      const payment = cardPayments(merchant).find(({ receiptId }) => receiptId === c.req.param('id'));
      if (payment) return c.html(receiptPage(merchant, payment));
    }
    return refuse(404, 'Unknown receipt.');
  });
  return routes;
}

function cardPayments({ invoices }: Merchant): StoredPayment[] {
  // `terminalFacts` gives a `receiptId` only to `SoftPos` payments, so this leaves out cash and
  // all other methods.
  return invoices.all().flatMap(({ payments }) => payments.filter((payment) => payment.receiptId));
}

function receiptOf({ terminalId = '', amount, number }: StoredPayment) {
  // Derives the code from the payment's number, so the same payment shows the same code each time.
  // It keeps the last six digits and fills up with zeros: `P-1234567` gives `234567`, and `P-42`
  // gives `000042`.
  const approvalCode = number.replace(/\D/g, '').slice(-6).padStart(6, '0');
  // The sign is dropped, so -12.5 becomes `12.50`. Whoever needs to recognise a refund has to look
  // at the payment's own `amount`, as `receiptPage` does.
  return { tid: terminalId, scheme: 'mada', amount: Math.abs(amount).toFixed(2), approvalCode };
}

/**
 * Hono's `html` template escapes the inserted values, so a company name that contains `<` appears
 * as plain text. The time is shown in the merchant's time zone.
 */
function receiptPage({ company }: Merchant, payment: StoredPayment) {
  const { tid, scheme, amount, approvalCode } = receiptOf(payment);
  return html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <title>Card receipt</title>
        <style>
          html {
            height: 100%;
          }
          body {
            min-height: 100%;
            margin: 0;
            padding: 16px;
            font: 14px/1.6 sans-serif;
            text-align: center;
          }
        </style>
      </head>
      <body>
        <strong>${company.companyName}</strong><br />
        ${localTimeText(payment.paidAt, company.timezone)}<br />
        Terminal ${tid}<br />
        ${scheme} **** 4242<br />
        <strong>${payment.amount < 0 ? 'REFUND' : 'PURCHASE'} SAR ${amount}</strong><br />
        APPROVED ${approvalCode}
      </body>
    </html>`;
}
