import { Hono } from 'hono';
import type { BackEnd } from '../state';

const defaults = {
  'pos-reborn-mobile': false,
  'promotion-revamp-enabled': false,
  'velmopay-onboarding': false,
};

/**
 * Route for the feature flags of a user. All flags are off if the request doesn't contain the e-mail address of a user.
 */
export function featureFlagRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.get('/', (c) => {
    const user = backEnd.state.users.find((candidate) => candidate.email === c.req.query('key'));
    return c.json({ ...defaults, ...user?.flags });
  });
  return routes;
}
