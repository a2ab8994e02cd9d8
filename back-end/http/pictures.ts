import { Hono } from 'hono';

/** Drawn on demand, so that the demo shop needs no picture files: a coloured tile with the given letters. */
export function pictureRoutes(): Hono {
  const routes = new Hono();
  routes.get('/:name{.+\\.svg}', (c) => {
    const words = c.req.param('name').slice(0, -'.svg'.length).split('-');
    const letters = words.map((word) => word.charAt(0).toUpperCase()).join('');
    const hue = words.reduce((sum, word) => sum + word.charCodeAt(0) * 7 + word.length * 31, 0) % 360;
    // Receipts draw pictures on a canvas: without this header it could not be read again.
    c.header('Access-Control-Allow-Origin', '*');
    c.header('Cache-Control', 'public, max-age=86400');
    c.header('Content-Type', 'image/svg+xml');
    return c.body(
      `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240" viewBox="0 0 240 240">` +
        `<rect width="240" height="240" fill="hsl(${hue} 45% 82%)"/>` +
        `<text x="120" y="146" font-family="sans-serif" font-size="76" text-anchor="middle" ` +
        `fill="hsl(${hue} 50% 28%)">${escapeText(letters.slice(0, 3))}</text></svg>`,
    );
  });
  return routes;
}

function escapeText(text: string): string {
  return text.replace(/[<>&]/g, (character) => `&#${character.charCodeAt(0)};`);
}
