/*
 * Returns the remote configuration as JSON, read from the state on each request.
 */
import { Hono } from 'hono';
import type { BackEnd } from '../state';

export function remoteConfigurationRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.get('/', (c) => c.json(backEnd.state.remoteConfiguration));
  return routes;
}
