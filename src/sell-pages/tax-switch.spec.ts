/*
 * Runs sales on a test till while the shop switches between prices with and without tax, and
 * checks that the customer's total doesn't move. The first test covers both APIs, a restart with a
 * filled cart, two payments and the closing of the register. The second leaves the request for the
 * tax setting unanswered, so it shows that selling doesn't depend on that answer.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { VariantCacheService } from '../offline/catalogue/variants/variant-cache-service';
import { LocalDatabase } from '../offline/database/local-database';
import { newer, older, TestTill } from '../payment/till.testing';
import type { ProductVariant } from '../products/variant-types';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { ShopSettings } from '../state/shop-settings';
import { AddProductService } from './add-product-service';
import { CodeLookUpService } from './search/code-look-up-service';

let till: TestTill;
// Closes whichever till the test has opened, so each test must assign `till` before anything else.
afterEach(() => till.close());

/**
 * Injects on every call instead of keeping the service, so that it also reads the current cart
 * after `till.restart()`.
 */
const total = () => TestBed.inject(SaleCartService).totals().total;
const put = (variant: ProductVariant) => TestBed.inject(AddProductService).add(variant);

async function find(sku: string): Promise<ProductVariant> {
  const found = await TestBed.inject(CodeLookUpService).find(sku);
  if (!found) throw new Error(`The demo shop has no variant with SKU ${sku}.`);
  return found.variant;
}

// The expected prices depend on the API but not on the tax setting at the start. The newer ones
// are 10 % higher: 34.5 becomes 37.95 and 20 becomes 22.
it.each([
  ['older', true, older, { coffee: 34.5, mug: 20 }],
  ['older', false, older, { coffee: 34.5, mug: 20 }],
  ['newer', true, newer, { coffee: 37.95, mug: 22 }],
  ['newer', false, newer, { coffee: 37.95, mug: 22 }],
])(
  'charges the right prices after the shop has switched between prices with and without tax (%s API, tax included at first: %s)',
  async (_, withTax, seller, { coffee, mug }) => {
    till = await TestTill.open(seller, withTax);
    // Kept on purpose from before the switch. It is added again later, when its price data no
    // longer matches the shop's setting.
    const shownBefore = await find('2014');
    await put(await find('1001'));
    expect(total()).toBe(coffee);

    await till.device.callDevSwitch('prices', { withTax: !withTax });
    // The shop has just switched between prices with and without tax. The app notices this when it looks up the next
    // product, but each product must still cost the customer the same as before.
    await put(await find('2014'));
    expect(total()).toBe(coffee + mug);
    await till.restart();
    await put(shownBefore);
    // The coffee and the first mug must have survived the restart: 34.5 + 2 × 20 = 74.5 with the
    // older API.
    expect(total()).toBe(coffee + 2 * mug);
    await till.payInCash();

    await put(shownBefore);
    await put(await find('1001'));
    expect(total()).toBe(coffee + mug);
    const { sellTaxStatus } = await TestBed.inject(ShopSettings).get('priceConfiguration', true);
    // The rules that go with the cart must name the same tax status as the shop's settings, or its
    // prices would be read the wrong way.
    const { rules } = await TestBed.inject(SaleCartService).snapshot();
    expect(rules.priceConfiguration.sellTaxStatus).toBe(sellTaxStatus);
    expect(sellTaxStatus).toBe(withTax ? 'Exclusive' : 'Inclusive');
    await till.payInCash();
    // Adds up both sales. With the older API, 74.5 + 54.5 = 129, which is 2 × 34.5 + 3 × 20.
    expect(await till.closeRegister()).toEqual({ sales: 2, Cash: 2 * coffee + 3 * mug });
  },
  60_000,
);

it.each([true, false])(
  'charges the right price without waiting for the tax setting, even if the shop has just changed it (tax included at first: %s)',
  async (withTax) => {
    till = await TestTill.open(older, withTax);
    TestBed.inject(VariantCacheService).loadProductVariants();
    const { offlineProductVariants } = await LocalDatabase.getDB();
    // The loading above isn't awaited, so wait until the local database holds enough variants
    // before blocking the setting.
    await till.device.until(async () => expect(await offlineProductVariants.count()).toBeGreaterThan(50));
    // The back end answers all requests except those for the tax setting.
    const isSetting = (path: string) => path.startsWith('/api/taxes/configuration');
    // This promise never settles, so a sale that waited for the setting would hang until the test
    // times out.
    till.device.beforeRequest = (path) => (isSetting(path) ? new Promise(() => undefined) : undefined);

    await put(await find('1001'));
    await till.device.callDevSwitch('prices', { withTax: !withTax });
    await put(await find('2014'));
    expect(total()).toBe(34.5 + 20);
    await till.payInCash();
    await put(await find('2014'));
    // Only the new mug counts, because the payment has emptied the cart.
    expect(total()).toBe(20);
  },
  60_000,
);
