/*
 * Serves the lists from which a device fills and later refreshes its local copy of variants, stock
 * and promotions. Variant and stock lists are paged: the handler reads a position from the page
 * token, takes the rows behind it, cuts them with `firstPage` and sends a new token only if rows
 * remain. Full lists use the variant ID as position, change lists the entry number in a change
 * log. The routes keep nothing between requests, so the token and `updatedAt` carry the whole
 * progress of a device.
 */
import { Hono } from 'hono';
import type { Change, ChangeLog } from '../change-log';
import { numberOf, textOf } from '../http/fields';
import { largeAnswer } from '../http/large-answer';
import { pageToken, readPageToken } from '../http/page-tokens';
import { bodyOf, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { BackEnd } from '../state';
import type { Catalogue } from './catalogue';
import type { Promotion, Variant } from './catalogue-types';
import { syncedVariant } from './synced-records';

/**
 * Routes from which devices copy the data that they need for selling offline. Devices first copy all data, and later
 * only the changes.
 */
export function syncRoutes(backEnd: BackEnd): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .post('/pos-service/products/variants', async (c) => {
      const { schemaName, catalogue } = c.var.merchant;
      const after = readPageToken('variants', schemaName, (await bodyOf(c)).nextToken);
      const { pageRows } = backEnd.switches;
      // One row more than a page is requested, so that `firstPage` can tell whether another page
      // exists. With `pageRows` 2 and three rows found, two are sent and the token holds the ID of
      // the second.
      const { items, last } = firstPage(catalogue.variantsAfter(after, pageRows + 1), pageRows);
      return largeAnswer(c, backEnd, {
        data: items.map((variant) => syncedVariant(catalogue, variant)),
        ...(last && { nextToken: pageToken('variants', schemaName, last.id) }),
      });
    })
    .post('/pos-service/products/variants/change-set', async (c) => {
      const { schemaName, catalogue } = c.var.merchant;
      const { updatedAt, nextToken } = await bodyOf(c);
      const after = readPageToken('variant-changes', schemaName, nextToken);
      // The position here is the log number `n`, not a variant ID. `updatedAt` is needed with
      // every page, because the token holds only the position.
      const changes = changesSince(catalogue.variantChanges, updatedAt, after);
      const { items, last } = firstPage(changes, backEnd.switches.pageRows);
      return largeAnswer(c, backEnd, {
        data: items.map(({ id, action }) => {
          const variant = catalogue.variant(id);
          // A variant that is no longer in the catalogue can't be described, so the device gets
          // only its ID and the logged action.
          return { actionType: action, variant: variant ? syncedVariant(catalogue, variant) : { id } };
        }),
        ...(last && { nextToken: pageToken('variant-changes', schemaName, last.n) }),
      });
    })
    .get('/offline-data/inventory', (c) => {
      const { schemaName, catalogue } = c.var.merchant;
      const locationId = numberOf(c.req.query('locationId')) ?? refuse(400, 'locationId is missing.');
      const { limit } = pageOf(c, 100);
      const updatedAt = c.req.query('updatedAt');
      // The two lists count positions differently, so each has its own token name. A device has to
      // keep sending `updatedAt`, or keep omitting it, until the last page.
      const list = updatedAt ? 'inventory-changes' : 'inventory';
      const after = readPageToken(list, schemaName, c.req.query('nextToken'));
      const found = updatedAt
        ? changesSince(catalogue.variantChanges, updatedAt, after).map(({ id, n }) => ({ id, position: n }))
        : catalogue.variantsAfter(after, limit + 1).map(({ id }) => ({ id, position: id }));
      const { items, last } = firstPage(found, limit);
      // Missing variants are dropped after the page is cut, so a page can hold fewer than `limit`
      // entries and still have a successor. The token therefore comes from `last`, not from the
      // variants sent.
      const variants = items.flatMap(({ id }) => catalogue.variant(id) ?? []);
      return c.json({
        variants: Object.fromEntries(
          variants.map((variant) => [variant.id, inventoryRecord(catalogue, variant, locationId)]),
        ),
        ...(last && { nextToken: pageToken(list, schemaName, last.position) }),
      });
    })
    .get('/offline-data/variants', (c) => c.json([]))
    .delete('/offline-data/variants', (c) => c.json([]))

    .get('/promotions', (c) => {
      const promotions = [...c.var.merchant.catalogue.promotions.values()];
      const ids = c.req.query('ids')?.split(',').map(Number);
      // Without `ids`, all promotions are returned, including ended ones and those of other
      // locations.
      const asked = ids ? promotions.filter(({ id }) => ids.includes(id)) : promotions;
      return c.json({ rows: asked.map(promotionRecord) });
    })
    .get('/marketing/promotions/change-set', (c) => {
      const { catalogue } = c.var.merchant;
      const locationId =
        numberOf(c.req.query('stockLocationId')) ?? refuse(400, 'stockLocationId is missing.');
      const validHere = ({ locationIds }: Promotion) =>
        locationIds.length === 0 || locationIds.includes(locationId);
      const updatedAt = c.req.query('updatedAt');
      if (!updatedAt) {
        const now = new Date().toISOString();
        const promotions = [...catalogue.promotions.values()];
        // Only the end is checked, so a promotion that starts next week is already copied.
        const open = promotions.filter(
          (one) => validHere(one) && (one.endDate === null || one.endDate > now),
        );
        return c.json(open.map((one) => ({ actionType: 'Created', promotion: promotionRecord(one) })));
      }
      // The end date isn't checked here. If a promotion was ended early, the device still receives
      // the record with its new end date.
      return c.json(
        changesSince(catalogue.promotionChanges, updatedAt).map(({ id, action }) => {
          const promotion = catalogue.promotions.get(id);
          // A promotion that isn't valid at this location is reported as deleted, because the device may have copied it
          // while it was valid here.
          if (!promotion || !validHere(promotion)) return { actionType: 'Deleted', promotion: { id } };
          return { actionType: action, promotion: promotionRecord(promotion) };
        }),
      );
    });
  return routes;
}

/**
 * Returns the first `size` items. If there are more items, also returns the `last` item of this page, so that the next
 * page can start after it.
 */
function firstPage<T>(items: readonly T[], size: number): { items: readonly T[]; last?: T } {
  const page = items.slice(0, size);
  const last = page.at(-1);
  // Exactly `size` items count as the last page and give no `last`, which spares the device an
  // empty request.
  return items.length > page.length && last !== undefined ? { items: page, last } : { items: page };
}

/**
 * Everything except `locationIds` is passed on, so a field added to `Promotion` also reaches the
 * devices.
 */
function promotionRecord({ locationIds: _internal, ...promotion }: Promotion) {
  return promotion;
}

function changesSince(log: ChangeLog, updatedAt: unknown, after = 0): readonly Change[] {
  const since = Date.parse(textOf(updatedAt) ?? '');
  // Without this check, every comparison with NaN would be false, and the device would get an
  // empty list as if nothing had changed.
  if (Number.isNaN(since)) refuse(400, 'updatedAt must be a time.');
  // A change in the same millisecond as `updatedAt` is included: sending it twice does no harm,
  // but leaving it out could lose it.
  return log.after(after).filter(({ at }) => at >= since);
}

function inventoryRecord(catalogue: Catalogue, variant: Variant, locationId: number) {
  const row = variant.stock.find((candidate) => candidate.locationId === locationId);
  // Codes already sold are left out. A gift card variant whose codes are all sold gets an empty
  // `ecards` list, while a variant without codes has no such property.
  const unsold = variant.eCards.filter(({ isSold }) => !isSold);
  return {
    quantity: catalogue.quantityAt(variant, locationId),
    tracks: (row?.tracks ?? []).map(({ trackNo, quantity }) => ({ trackNo, quantity })),
    ...(variant.eCards.length > 0 && { ecards: unsold.map(({ id, code }) => ({ id, code })) }),
  };
}
