/*
 * Lets users choose, open and close registers, and reserves a register for one device at a time.
 * Opening a register creates a shift, and `shiftId` links the two until the register is closed.
 * Closing it ends the shift and stores the report in it, so a repeated request can get the same
 * answer. The selling session is separate from the shift: it says which device may sell, and can
 * move to another device while the register stays open. Closing the register removes it too.
 */
import { Hono, type Context } from 'hono';
import { addDocument, timestamp } from '../cloud/document-store';
import { isFields, listOf, numberOf, textOf } from '../http/fields';
import { bodyOf, idParam, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { BackEnd, Merchant, Register, User } from '../state';
import { registerReport } from './register-report';

/** Routes for choosing, opening and closing registers, and for reserving a register for one device. */
export function registerRoutes(backEnd: BackEnd): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/pos-service/registers/locations', (c) => {
      const { merchant } = c.var;
      return c.json(
        merchant.locations.map(({ id, name }) => ({
          id,
          name,
          registers: merchant.registers
            .filter((register) => register.locationId === id)
            .map((register) => registerRecord(merchant, register)),
        })),
      );
    })
    .get('/pos/registers/:id', (c) => {
      // Payment methods of type `SoftPos` are left out here unless the app asks for them. The
      // other routes that return registers include them.
      const withTerminals = c.req.query('showSoftPos') === 'true';
      return c.json(registerRecord(c.var.merchant, registerInPath(c), withTerminals));
    })
    .get('/pos/registers/:id/auth', (c) => {
      const { status, openedByUserId } = registerInPath(c);
      // A register that isn't open can be used by any user of the merchant. An open one belongs to
      // the user who opened it.
      return c.json(status !== 'Opened' || openedByUserId === c.var.user.id);
    })
    .put('/pos/registers/:id/open', async (c) => {
      const register = registerInPath(c);
      const { openingAmount } = await bodyOf(c);
      // A missing amount means 0, but a value that can't be read as a number is refused.
      const amount = openingAmount === null || openingAmount === undefined ? 0 : numberOf(openingAmount);
      if (amount === undefined) refuse(400, 'The opening amount must be a number.');
      // Check the status after the body has been read. Nothing is awaited between this check and
      // `openRegister`, so two simultaneous requests can't both open the register.
      if (register.status === 'Opened') refuse(409, 'The register is already open.');
      openRegister(c.var.merchant, register, c.var.user, amount);
      return c.json(registerRecord(c.var.merchant, register));
    })
    .put('/pos/registers/:id/close', async (c) => {
      const { merchant, user } = c.var;
      const register = registerInPath(c);
      const { closingLogs } = await bodyOf(c);
      // Find the shift before `shiftId` is cleared below.
      const shift = merchant.shifts.find(({ id }) => id === register.shiftId);
      if (register.status !== 'Opened' || !shift) {
        // The register is already closed. If the same user closed it, the app probably didn't get the first response
        // and has sent the request again. In this case, return the same report as the first time.
        const last = merchant.shifts.findLast(({ registerId }) => registerId === register.id);
        // The shift keeps the ID of the user who opened the register, and nobody else can close
        // it. So this is also the user who closed it.
        if (last?.closingReport && last.userId === user.id) return c.json(last.closingReport);
        return refuse(409, 'The register is not open.');
      }
      if (register.openedByUserId !== user.id) refuse(403, 'Another user opened this register.');

      // Set the closing time before the report is created, because the report prints it.
      shift.closedAt = new Date();
      register.status = 'Closed';
      register.openedByUserId = null;
      register.shiftId = null;
      // Release the register, so that another device can reserve it without `forceBooking`.
      delete register.sellingSession;
      // Keep the report in the shift. The branch above returns it if the request is repeated.
      shift.closingReport = registerReport(merchant, register, shift, user, countedAmounts(closingLogs));
      return c.json(shift.closingReport);
    })
    .put('/pos-service/registers/:id/selling-session', async (c) => {
      const register = registerInPath(c);
      const { token: given, forceBooking } = await bodyOf(c);
      const token = textOf(given);
      if (!token) refuse(400, 'token is missing.');
      const holder = register.sellingSession;
      // A refusal is a normal response with the body `false`, not an error. The app can then send
      // the request again with `forceBooking` to take over the register.
      if (holder && holder.token !== token && forceBooking !== true) return c.json(false);
      moveSellingSession(backEnd, c.var.merchant, register, { token, userId: c.var.user.id });
      return c.json(true);
    })
    .delete('/pos-service/registers/:id/selling-session', (c) => {
      const register = registerInPath(c);
      // The register is released just for the user who holds it. For other users nothing changes,
      // but the response is `true` as well.
      if (register.sellingSession?.userId === c.var.user.id) delete register.sellingSession;
      return c.json(true);
    });
  return routes;
}

/**
 * Reserves a register for one device. If another device was using the register, the app on that device is notified and
 * shows a warning instead of the sell page.
 */
export function moveSellingSession(
  backEnd: BackEnd,
  merchant: Merchant,
  register: Register,
  session: NonNullable<Register['sellingSession']>,
): void {
  // Remember the previous session before it is overwritten, because the notification is addressed
  // to its user.
  const loser = register.sellingSession;
  register.sellingSession = session;
  // No notification is needed if the register was free or if the same device reserves it again.
  if (!loser || loser.token === session.token) return;
  addDocument(backEnd, 'notifications', {
    s: true,
    src: 'Pos',
    t: 'ActiveRegisterSession',
    create: timestamp(new Date()),
    oid: [`${merchant.schemaName}-${loser.userId}`],
    m: { d: { token: session.token, registerId: register.id } },
  });
}

/**
 * Converts a register into the form that the app expects. The location is looked up by its ID, and
 * the selling session is left out, so the response doesn't reveal the token of the device.
 */
export function registerRecord(merchant: Merchant, register: Register, withTerminals = true) {
  const { locationId, paymentMethods, sellingSession: _, ...fields } = register;
  const location = merchant.locations.find(({ id }) => id === locationId);
  const offered = paymentMethods.filter(({ type }) => withTerminals || type !== 'SoftPos');
  return {
    ...fields,
    stockLocationId: locationId,
    stockLocationName: location?.name,
    StockLocation: location,
    PaymentMethodToRegisters: offered.map((method) => ({ PaymentMethod: method })),
  };
}

/**
 * Finds the register whose ID is in the path. It searches just the registers of the signed-in
 * merchant, so an ID that exists only at another merchant leads to a 404 response.
 */
function registerInPath(c: Context<Identified>): Register {
  const id = idParam(c);
  return c.var.merchant.registers.find((register) => register.id === id) ?? refuse(404, 'Unknown register.');
}

/**
 * Starts a new shift and links it to the register. The caller must check first that the register
 * isn't open, because an earlier link would be overwritten.
 */
function openRegister(merchant: Merchant, register: Register, user: User, openingAmount: number): void {
  // Use the highest ID plus 1. For example, after shifts 1, 2 and 9, the new ID is 10. The 0 makes
  // the first ID 1 if there are no shifts, because `Math.max` without arguments returns
  // `-Infinity`.
  const shiftId = Math.max(0, ...merchant.shifts.map(({ id }) => id)) + 1;
  const openedAt = new Date();
  merchant.shifts.push({
    id: shiftId,
    registerId: register.id,
    userId: user.id,
    openedAt,
    openingAmount,
    entries: [],
  });
  register.status = 'Opened';
  register.openedByUserId = user.id;
  register.shiftId = shiftId;
}

/** Returns the amounts that the cashier has counted, by the ID of the payment method. A missing amount counts as 0. */
function countedAmounts(closingLogs: unknown): Map<number, number> {
  const counted = new Map<number, number>();
  for (const log of listOf(closingLogs)) {
    const id = isFields(log) ? numberOf(log.paymentMethodId) : undefined;
    // Entries without a readable ID are skipped, and an unreadable amount counts as 0. If a
    // payment method occurs twice, the last amount replaces the earlier one.
    if (isFields(log) && id !== undefined) counted.set(id, numberOf(log.amount) ?? 0);
  }
  return counted;
}
