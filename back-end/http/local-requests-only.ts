import type { MiddlewareHandler } from 'hono';

const ownNames = ['localhost', '127.0.0.1', '[::1]'];

/**
 * Refuses requests that don't come from a page or a program on this machine. Otherwise, any website that a developer
 * visits could send requests to the back end.
 */
export function localRequestsOnly(): MiddlewareHandler {
  return async (c, next) => {
    const origin = c.req.header('Origin');
    if (isOwn(`http://${c.req.header('Host')}`) && (origin === undefined || isOwn(origin))) return next();
    return c.json({ message: 'This server only answers requests from its own machine.' }, 403);
  };
}

function isOwn(address: string): boolean {
  return URL.canParse(address) && ownNames.includes(new URL(address).hostname);
}
