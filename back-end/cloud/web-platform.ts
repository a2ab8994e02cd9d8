import { Hono } from 'hono';
import { html } from 'hono/html';
import { textOf } from '../http/fields';
import { bodyOf } from '../http/request';

/**
 * Simple pages that stand in for the web platform on which merchants manage their shop. The app also requests the page
 * `/` to check the network connection.
 */
export function webPlatformRoutes(): Hono {
  const page = (title: string, text: string) =>
    html`<!doctype html>
      <html lang="en">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <h1>${title}</h1>
        <p>${text}</p>
      </html>`;
  const routes = new Hono();
  routes
    .get('/', (c) => c.html(page('Web platform', 'Products, purchases and reports are kept here.')))
    .get('/register', (c) => c.html(page('Register', 'New merchants sign up here.')))
    .get('/reset-password', (c) => c.html(page('Reset password', 'A new password is chosen here.')));
  return routes;
}

/**
 * Simulates the chat channel of the support team. Messages that the app sends to this channel are written to the back
 * end's log.
 */
export function chatWebhookRoutes(): Hono {
  const routes = new Hono();
  routes.post('/', async (c) => {
    const { text } = await bodyOf(c);
    console.log(`Message to the support team: ${textOf(text) ?? '(no text)'}`);
    return c.text('ok');
  });
  return routes;
}
