/*
 * Connects the HTTP routes for products and variants with the catalogue. Each handler reads the
 * merchant from the request context, finds or creates the goods, and passes them to a record
 * builder together with a view that decides which locations and prices appear. Search and scanning
 * are limited to the location in the path, while the routes for a single product or variant list
 * every location.
 */
import { Hono, type Context } from 'hono';
import { numberOf, textOf } from '../http/fields';
import { bodyOf, idParam, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { Merchant, User } from '../state';
import { createProduct } from './create-product';
import { findVariants, scanVariant } from './find-variants';
import { asEntered } from './prices';
import { pictures, productRecord, variantRecord, viewAsSold, viewWithoutTax } from './records';

/**
 * Routes for finding and creating products. Responses contain each price as the merchant entered it, with or without
 * tax. The exception is a search with `taxMode=Exclusive`: it always returns prices without tax.
 */
export function productRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/pos/locations/:locationId/variants', (c) => {
      const { merchant } = c.var;
      const onlyLocationId = idParam(c, 'locationId');
      const taxFree = c.req.query('taxMode') === 'Exclusive';
      const view = (taxFree ? viewWithoutTax : viewAsSold)(merchant, { onlyLocationId });
      const query = c.req.query('query') ?? '';
      const { offset, limit } = pageOf(c, 10);
      // `findVariants` has no offset, so it is asked for all results up to the end of the page.
      // With offset 20 and limit 10 it collects up to 30, and the first 20 are dropped.
      const found = findVariants(merchant.catalogue, query, onlyLocationId, offset + limit).slice(offset);
      return c.json(found.map((variant) => variantRecord(view, variant)));
    })
    .get('/pos/locations/:locationId/scanner/:code', (c) => {
      const { merchant } = c.var;
      const onlyLocationId = idParam(c, 'locationId');
      const variant = scanVariant(merchant, c.req.param('code'), onlyLocationId);
      // An unknown code is answered with an empty object, not with a 404 as in the other lookups.
      return c.json(variant ? variantRecord(viewAsSold(merchant, { onlyLocationId }), variant) : {});
    })
    .get('/products/:id', (c) => {
      const product = c.var.merchant.catalogue.product(idParam(c)) ?? refuse(404, 'Unknown product.');
      return c.json(productRecord(viewEverywhere(c), product));
    })
    .get('/products/:id/images', (c) => {
      const product = c.var.merchant.catalogue.product(idParam(c)) ?? refuse(404, 'Unknown product.');
      return c.json(pictures(product));
    })
    .get('/variants/nextSKUCode', (c) => {
      const { limit } = pageOf(c, 1);
      return c.json(freeSkus(c.var.merchant, limit));
    })
    .get('/variants/variant', (c) => {
      const { catalogue } = c.var.merchant;
      const [id] = catalogue.withSku(c.req.query('sku'));
      // If several variants share the SKU, the first one counts. A missing ID and an ID without a
      // variant both end in the 404.
      const variant = (id !== undefined && catalogue.variant(id)) || refuse(404, 'Unknown SKU.');
      return c.json(variantRecord(viewEverywhere(c), variant));
    })
    .get('/variants/:id/images', (c) => {
      const variant = c.var.merchant.catalogue.variant(idParam(c)) ?? refuse(404, 'Unknown variant.');
      return c.json(pictures(variant));
    })
    .get('/pos/variants/:variantId', (c) => c.json(stockByLocation(c)))
    .post('/products', async (c) => {
      const product = createProduct(c.var.merchant, await bodyOf(c));
      return c.json({ success: true, product: productRecord(viewEverywhere(c), product) });
    });
  return routes;
}

/**
 * Returns the options for building a response that lists a product's stock at every location. The location where the
 * user is selling comes first, because the app often reads only the first entry.
 */
function viewEverywhere(c: Context<Identified>) {
  const { merchant, user } = c.var;
  const firstLocationId = sellingLocation(merchant, user);
  return viewAsSold(merchant, firstLocationId === undefined ? {} : { firstLocationId });
}

/**
 * Prefers the register where the user has a selling session, then the first register that the user
 * opened. Returns `undefined` if the user has opened none, and the view then gets no preferred
 * location.
 */
function sellingLocation({ registers }: Merchant, user: User): number | undefined {
  const own = registers.filter(({ openedByUserId }) => openedByUserId === user.id);
  const inUse = own.find(({ sellingSession }) => sellingSession?.userId === user.id);
  return (inUse ?? own[0])?.locationId;
}

/**
 * Counts upwards and skips SKUs in use: if 100245 is taken, a count of 2 gives 100246 and 100247.
 * Nothing is reserved, so repeated calls return the same codes until a product uses them.
 * `createProduct` therefore checks the SKU again.
 */
function freeSkus({ catalogue }: Merchant, count: number): string[] {
  const free: string[] = [];
  for (let code = 100_245; free.length < count; code += 1)
    if (catalogue.withSku(String(code)).length === 0) free.push(String(code));
  return free;
}

/**
 * Lists a variant's stock and prices for each location that carries it. The optional `locationId`
 * in the query only moves that location to the top and filters nothing out.
 */
function stockByLocation(c: Context<Identified>) {
  const { merchant } = c.var;
  const { catalogue, locations } = merchant;
  const variant = catalogue.variant(idParam(c, 'variantId')) ?? refuse(404, 'Unknown variant.');
  const product = catalogue.product(variant.productId);
  const { offset, limit } = pageOf(c, 100);
  const own = numberOf(textOf(c.req.query('locationId')));
  // Sorts a copy, because `sort` would reorder the variant's own rows. Only the requested location
  // moves: with 2 requested, the rows 1, 2, 3 become 2, 1, 3. The others compare as equal and keep
  // their order, so without a request nothing changes.
  const rows = [...variant.stock].sort((a, b) => Number(b.locationId === own) - Number(a.locationId === own));
  return {
    barCode: variant.barCode,
    categoryName: catalogue.categories.find(({ id }) => id === product?.categoryId)?.name ?? '',
    brandName: '',
    type: product?.type,
    locations: rows.slice(offset, offset + limit).map((row) => {
      // Rows can have different taxes, so the rate is looked up for each one. At a rate of 15, a
      // stored price of 30 is shown as 34.5 if the merchant enters prices with tax.
      const { rate } = catalogue.taxOf(row);
      return {
        id: row.locationId,
        name: locations.find(({ id }) => id === row.locationId)?.name,
        quantity: catalogue.quantityAt(variant, row.locationId),
        retailPrice: asEntered(row.retailPrice, merchant.prices.sellTaxation, rate),
        wholesalePrice: asEntered(row.wholesalePrice, merchant.prices.sellTaxation, rate),
        taxId: row.taxId,
      };
    }),
  };
}
