/*
 * Builds demo documents: notifications spread over recent weeks and one `velmoPayActive` record. A
 * list of entries first pairs each creation time with its addressees, then the position in that
 * list picks the message, product and location. Times are computed from the current moment, so the
 * data is recent whenever it is built. The result maps collection names to documents in the form
 * that the document store serves.
 */
import { startOfDay, startOfMonth } from '../calendar';
import { timestamp } from './document-store';
import type { StoredDocument } from './stored-document';

const timezone = 'Asia/Riyadh';

/**
 * The demo notifications. Each entry contains the category, the title, and details such as a quantity. `demoDocuments`
 * adds the names of a product and a location to the details.
 */
const messages = [
  ['Inventory', 'Out of Stock', {}],
  ['Inventory', 'About to Run Out', { quantity: 2 }],
  ['Inventory', 'Expiry', { duration: 'expired' }],
  ['Orders Management', 'Out of Stock', {}],
  ['Inventory', 'Expiry', { duration: 'day' }],
  ['Orders Management', 'About to Run Out', { quantity: 1 }],
  ['Inventory', 'Expiry', { duration: 'week' }],
  ['Inventory', 'Expiry', { duration: 'month' }],
] as const;
const products = ['Umbrella', 'Lamp', 'Fan', 'Rug', 'Yoghurt', 'Cola', 'Gift card 100'];

export function demoDocuments(): Map<string, StoredDocument[]> {
  const now = new Date();
  const everyone = ['demo'];
  // The share sets how far the moment lies between the two dates: 0.25 between 08:00 and 12:00
  // gives 09:00. Shares below 1 keep times that end at `now` out of the future.
  const within = (from: Date, to: Date, share: number) =>
    new Date(from.getTime() + Math.floor((to.getTime() - from.getTime()) * share));
  const [monthStart, yesterday, today] = [
    startOfMonth(0, timezone),
    startOfDay(-1, timezone),
    startOfDay(0, timezone),
  ];
  const lastDayOfLastMonth = startOfDay(-1, timezone, monthStart);

  // The 51 entries aren't sorted by time. By the read rule for notifications, 'demo-1' reaches
  // only user 1 of `demo`, 'null' reaches every user, and 'north' reaches only the users of that
  // schema.
  const entries: [Date, readonly string[]][] = [
    ...Array.from({ length: 38 }, (_, i): [Date, readonly string[]] => [
      within(monthStart, now, (i + 1) / 40),
      everyone,
    ]),
    ...[0.31, 0.52, 0.73, 0.94].map((share): [Date, readonly string[]] => [
      within(today, now, share),
      everyone,
    ]),
    ...[0.33, 0.55, 0.77].map((share): [Date, readonly string[]] => [
      within(yesterday, today, share),
      everyone,
    ]),
    ...[0.41, 0.62].map((share): [Date, readonly string[]] => [
      within(lastDayOfLastMonth, monthStart, share),
      everyone,
    ]),
    [within(today, now, 0.61), ['demo-1']],
    [within(today, now, 0.42), ['null']],
    [within(today, now, 0.83), ['north']],
    [startOfDay(-45, timezone), everyone],
  ];
  const notifications = entries.map(([create, oid], index): StoredDocument => {
    // With 8 messages and 7 products, a pair repeats only after 56 entries. Index 9 gives 'About
    // to Run Out' for 'Fan' in 'Olaya, Riyadh'.
    const [src, t, payload] = messages[index % messages.length] ?? messages[0];
    const name = products[index % products.length];
    const data = { name, stockLocationName: index % 3 === 0 ? 'Olaya, Riyadh' : 'Riyadh Main', ...payload };
    return {
      id: `notification-${index + 1}`,
      data: { s: false, create: timestamp(create), oid, src, t, m: { d: data } },
    };
  });
  return new Map([
    ['notifications', notifications],
    ['velmoPayActive', [{ id: 'activation-1', data: { mid: 'demo', isVelmoPayActive: true } }]],
  ]);
}
