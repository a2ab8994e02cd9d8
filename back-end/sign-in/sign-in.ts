/*
 * Connects each API request to a user and a merchant, and serves the data that the app needs after
 * the sign-in. `identify` has to run before the routes, because they read both from `c.var`. Push
 * tokens are kept per merchant in `devices`.
 */
import { Hono, type MiddlewareHandler } from 'hono';
import { textOf } from '../http/fields';
import { bodyOf, refuse } from '../http/request';
import type { BackEnd, Merchant, User } from '../state';
import type { Identified } from './identified';

/**
 * This is 86,400 seconds. The switch `tokenLifetimeSeconds` doesn't change it.
 */
const documentTokenLifetimeSeconds = 24 * 60 * 60;

/**
 * Refuses requests without a valid token. The user and the merchant are read from the token only, so that a user can't
 * get the data of another merchant.
 */
export function identify(backEnd: BackEnd): MiddlewareHandler<Identified> {
  return async (c, next) => {
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const claims = token === undefined ? undefined : backEnd.tokens.read(token, 'id');
    // Without valid claims, the right side is `undefined`, which equals no ID, so no user is
    // found.
    const user = backEnd.state.users.find((candidate) => String(candidate.id) === claims?.sub);
    const merchant = user && backEnd.state.merchants.get(user.schemaName);
    // The user comes from the current state, so disabling an account takes effect on the next
    // request, even if the token is still valid.
    if (!merchant || user.disabled) return c.json({ message: 'Please sign in.' }, 401);
    c.set('user', user);
    c.set('merchant', merchant);
    return next();
  };
}

/**
 * Routes that return the data of the user and the shop after the sign-in, and that register the device for push
 * messages.
 */
export function signInRoutes(backEnd: BackEnd): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/merchants', (c) => {
      const { user, merchant } = c.var;
      if (c.req.query('email') !== user.email) refuse(403, 'This is not your account.');
      return c.json(merchantRecord(backEnd, user, merchant));
    })
    .post('/merchants/token', async (c) => {
      const { fcmToken, language } = await bodyOf(c);
      const token = textOf(fcmToken);
      if (!token) refuse(400, 'fcmToken is missing.');
      // Any language other than `ar` is stored as `en`. Registering the same push token again
      // replaces its entry, so the device then belongs to the latest user.
      const device = { userId: c.var.user.id, language: language === 'ar' ? 'ar' : 'en' };
      c.var.merchant.devices.set(token, device);
      return c.json({ success: true });
    })
    .delete('/merchants/token', async (c) => {
      const token = textOf((await bodyOf(c)).fcmToken);
      if (token !== undefined) c.var.merchant.devices.delete(token);
      return c.json({ success: true });
    });
  return routes;
}

/**
 * Each call issues a new token for documents. Its `sub` is the user's ID, so `expire` revokes it
 * together with the user's other tokens.
 */
function merchantRecord({ tokens }: BackEnd, user: User, merchant: Merchant) {
  const { logoUrl: _, ...company } = merchant.company;
  return {
    id: user.id,
    email: user.email,
    name: user.name,
    ...company,
    schemaName: merchant.schemaName,
    permissions: user.permissions.map((eventPath) => ({ eventPath })),
    VelmoAccountSubscription: { plan: 'Advanced', status: 'active' },
    intercomUserHash: `local-${user.id}`,
    'custom:firebase_token': tokens.issue('documents', String(user.id), documentTokenLifetimeSeconds),
    ...(merchant.terminalMerchantId === undefined ? {} : { nearpayMerchantId: merchant.terminalMerchantId }),
  };
}
