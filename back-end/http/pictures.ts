import { Hono } from 'hono';
import {
  aperture,
  backspace,
  bag,
  bagHandle,
  balloon,
  basket,
  beaker,
  bulb,
  cafe,
  card,
  cube,
  diamond,
  egg,
  fastFood,
  flash,
  flower,
  footsteps,
  funnel,
  gift,
  headset,
  heart,
  iceCream,
  layers,
  leaf,
  moon,
  nutrition,
  pencil,
  phonePortrait,
  pieChart,
  pint,
  pizza,
  ribbon,
  rose,
  shirt,
  storefront,
  sunny,
  time,
  tv,
  umbrella,
  watch,
  water,
} from 'ionicons/icons';

/* Colours that are clearly visible both on dark tiles and on a white background. */
const [amber, orange, red, pink] = ['#f2a413', '#f07f2e', '#ee5a52', '#ec6697'];
const [purple, blue, teal, green] = ['#a07cf0', '#3f9ff0', '#1fb3a3', '#4fb35b'];

/**
 * The icon and the colour of each demo picture, by product name. A number at the end of the name is ignored: "Gift card
 * 100" has the same picture as "Gift card".
 */
const pictures: Readonly<Record<string, readonly [drawing: string, colour: string]>> = {
  'Apples, per kg': [nutrition, green],
  'Beach towel': [sunny, amber],
  Bread: [basket, amber],
  'Breakfast set': [egg, amber],
  Burger: [fastFood, amber],
  Cake: [pieChart, pink],
  'Clearance mug': [cafe, purple],
  'Coffee beans': [cafe, orange],
  Cola: [pint, red],
  'Display model': [tv, blue],
  'Energy drink': [flash, amber],
  Eraser: [backspace, pink],
  'Espresso machine': [cafe, red],
  Fan: [aperture, teal],
  'Filter papers': [funnel, teal],
  'Gift card': [card, purple],
  'Gift set': [gift, pink],
  'Gift wrapping': [ribbon, red],
  Lamp: [bulb, amber],
  Muffin: [iceCream, orange],
  Mug: [cafe, blue],
  'Party set': [balloon, purple],
  Pencil: [pencil, amber],
  Phone: [phonePortrait, blue],
  'Phone set': [headset, teal],
  Pie: [pizza, orange],
  Rug: [layers, purple],
  Shirt: [shirt, blue],
  Shoes: [footsteps, orange],
  'Tea & honey': [leaf, green],
  Umbrella: [umbrella, blue],
  'Wall clock, walnut and brass, 40 cm wide': [time, orange],
  Watch: [watch, teal],
  Yoghurt: [beaker, blue],
  أرز: [bag, teal],
  سكر: [cube, pink],
  طحين: [bagHandle, amber],
  عدس: [basket, red],
  تمر: [rose, orange],
  'زيت زيتون': [water, green],
  شاي: [cafe, green],
  حليب: [pint, blue],
  عسل: [flower, amber],
  ملح: [diamond, purple],

  logo: [storefront, teal],
  ramadan: [moon, amber],
  'thank-you': [heart, red],
};

export function hasPicture(name: string): boolean {
  return kindOf(name) in pictures;
}

export function pictureUrl(address: string, name: string): string {
  return `${address}/pictures/${encodeURIComponent(kindOf(name))}.svg`;
}

function kindOf(name: string): string {
  return name.replace(/ \d+$/, '');
}

/** Route that creates the demo pictures from icons, so that the project needs no picture files. */
export function pictureRoutes(): Hono {
  const routes = new Hono();
  routes.get('/:name{.+\\.svg}', (c) => {
    const picture = pictures[c.req.param('name').slice(0, -'.svg'.length)];
    if (!picture) return c.notFound();
    const [drawing, colour] = picture;
    // The app draws pictures on a canvas for receipts. Without this header, the browser wouldn't let the app read the
    // content of the canvas.
    c.header('Access-Control-Allow-Origin', '*');
    c.header('Cache-Control', 'public, max-age=86400');
    c.header('Content-Type', 'image/svg+xml');
    return c.body(
      `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240" viewBox="-64 -64 640 640" ` +
        `fill="${colour}" stroke="${colour}"><style>.ionicon-fill-none{fill:none}` +
        `.ionicon-stroke-width{stroke-width:32px}</style>${contentOf(drawing)}</svg>`,
    );
  });
  return routes;
}

/**
 * Returns the elements inside the `<svg>` element of an icon. The icon is a data URL such as
 * `data:image/svg+xml;utf8,<svg …>…</svg>`.
 */
function contentOf(drawing: string): string {
  return drawing.slice(drawing.indexOf('>', drawing.indexOf('<svg')) + 1, -'</svg>'.length);
}
