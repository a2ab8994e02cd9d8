import type { MiddlewareHandler } from 'hono';

const ownNames = ['localhost', '127.0.0.1', '[::1]'];

/**
 * Answers pages and devices of this machine only. Other sites could steer a developer's back end through the
 * developer's browser: by requests of their own pages, or by a name of theirs that leads here.
 */
export function ownNamesOnly(): MiddlewareHandler {
  return async (c, next) => {
    const origin = c.req.header('Origin');
    if (isOwn(`http://${c.req.header('Host')}`) && (origin === undefined || isOwn(origin))) return next();
    return c.json({ message: 'This server answers its own machine only.' }, 403);
  };
}

function isOwn(address: string): boolean {
  return URL.canParse(address) && ownNames.includes(new URL(address).hostname);
}
