/*
 * Serves the category list, a layout with its tiles, and the products of one tile. A layout
 * carries only product IDs; the full records come from the tile route, page by page, so opening a
 * layout stays cheap.
 */
import { Hono } from 'hono';
import { idParam, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import { productRecord, viewAsSold } from './records';

/** Routes for the product categories and for the tiles on the sell page. */
export function layoutRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/categories', (c) => c.json(c.var.merchant.catalogue.categories))
    .get('/pos/layouts/:layoutId', (c) => {
      const id = idParam(c, 'layoutId');
      const layout = c.var.merchant.catalogue.layouts.find((candidate) => candidate.id === id);
      if (!layout) refuse(404, 'Unknown layout.');
      return c.json({
        id,
        type: layout.type,
        hasSearchBox: layout.hasSearchBox,
        LayoutCategories: layout.tiles.map(({ productIds, ...tile }) => ({
          ...tile,
          LayoutProducts: productIds.map((productId) => ({ productId })),
        })),
      });
    })
    .get('/pos/layouts/category/:tileId/:locationId/products', (c) => {
      const { merchant } = c.var;
      const tileId = idParam(c, 'tileId');
      // The path names no layout, so the tile is looked up across all of them. Tile IDs must
      // therefore be unique within a merchant, or the first match wins.
      const tiles = merchant.catalogue.layouts.flatMap((layout) => layout.tiles);
      const tile = tiles.find(({ id }) => id === tileId) ?? refuse(404, 'Unknown tile.');
      const view = viewAsSold(merchant, { firstLocationId: idParam(c, 'locationId') });
      const { offset, limit } = pageOf(c, 16);
      // IDs without a product are dropped before the page is cut, so they don't leave gaps in it.
      const products = tile.productIds.flatMap((id) => merchant.catalogue.product(id) ?? []);
      const rows = products.slice(offset, offset + limit).map((product) => {
        // The variants are taken out of the product record and placed beside it, each in a wrapper
        // of its own.
        const { ProductVariants, ...Product } = productRecord(view, product);
        return {
          Product,
          LayoutProductVariants: ProductVariants.map((ProductVariant) => ({ ProductVariant })),
        };
      });
      return c.json({ rows });
    });
  return routes;
}
