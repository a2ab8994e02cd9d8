/*
 * Answers read requests for the settings of the signed-in user's shop. The handlers take the user
 * and the merchant from `c.var`, so `identify` has to run before them. No route accepts a merchant
 * ID, which keeps each answer within the user's own shop.
 */
import { Hono } from 'hono';
import { idParam, refuse } from '../http/request';
import type { Identified } from './identified';

/** Routes for staff, locations, taxes and the merchant's point-of-sale settings. */
export function settingsRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/settings/overview', (c) => c.json({ logoUrl: c.var.merchant.company.logoUrl }))
    .get('/settings/users', (c) => c.json(c.var.merchant.staff))
    .get('/users/user-name/:id', (c) => {
      const id = idParam(c);
      // Only the merchant's own staff are searched, so the ID of another shop's employee gives
      // 404, just like an unknown ID.
      const person = c.var.merchant.staff.find((member) => member.id === id);
      return c.json(person?.name ?? refuse(404, 'Unknown user.'));
    })
    .get('/stock-location', (c) => c.json(c.var.merchant.locations))
    .get('/lookups/countries', (c) => c.json(countries))
    .get('/payment-methods/list', (c) => c.json(c.var.merchant.paymentMethods))
    .get('/subscribed-apps', (c) => c.json(c.var.merchant.subscribedApps.map((name) => ({ name }))))
    .get('/key', (c) => {
      if (c.req.query('app') !== 'intercom') refuse(404, 'Unknown app.');
      return c.json({ appId: 'local', apiKeyIOS: 'local-ios', apiKeyAndroid: 'local-android' });
    })
    .get('/data-permissions', (c) => {
      const { maxDiscount } = c.var.user;
      // A user without a limit gets an empty list, not a limit of 0. For a `maxDiscount` of 10,
      // the answer has one entry whose `dataPermissionId` is 10.
      const limited = c.req.query('objectName') === 'MaxDiscount' && maxDiscount !== undefined;
      return c.json(limited ? [{ objectName: 'MaxDiscount', dataPermissionId: maxDiscount }] : []);
    })
    .get('/taxes', (c) => c.json(c.var.merchant.taxes))
    .get('/taxes/configuration', (c) => c.json(c.var.merchant.prices))
    .get('/pos/settings', (c) => {
      const settings = [...c.var.merchant.settings];
      return c.json(settings.map(([settingName, settingValue]) => ({ settingName, settingValue })));
    })
    .get('/configurations/weighted-product', (c) => c.json(c.var.merchant.weighedProducts))
    .get('/pos/templates', (c) => c.json(c.var.merchant.templates));
  return routes;
}

/**
 * The handler reads this list only when a request arrives, so it may be declared below the
 * function.
 */
const countries = [
  ['SA', 'Saudi Arabia'],
  ['AE', 'United Arab Emirates'],
  ['BH', 'Bahrain'],
  ['EG', 'Egypt'],
  ['JO', 'Jordan'],
  ['KW', 'Kuwait'],
  ['OM', 'Oman'],
  ['QA', 'Qatar'],
  ['YE', 'Yemen'],
].map(([code, name]) => ({ code, countryKey: code, name }));
