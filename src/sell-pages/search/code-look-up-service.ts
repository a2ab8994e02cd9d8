import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom, forkJoin, map, type Observable, of } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { LookUpService } from '../../offline/catalogue/look-up-service';
import { findStockRow } from '../../products/stock/stock-availability';
import type { ProductVariant } from '../../products/variant-types';
import { RegisterService } from '../../registers/register-service';
import { DashboardService } from '../../sale/look-ups/dashboard-service';
import { PriceSettingMarker } from '../../sale/look-ups/price-setting-marker';
import { parseWeighedBarcode, weighedQuantity } from '../../sale/parse-weighed-barcode';
import { SellService } from '../../sale/sell-service';
import { SharedState } from '../../state/shared-state';
import { ShopSettings } from '../../state/shop-settings';
import { usableFromDevice } from '../product-need';
import { findExact } from './find-exact';

/**
 * How long a scan may wait for the settings that tell the app how to read labels printed by weighing scales. If they
 * haven't been loaded by then, the app tells the cashier that it found no product. The limit is short, because the
 * customer is waiting.
 */
const SCALE_LIMIT_MS = 2_000;

/** A product that was found by a scanned or typed code. */
export interface CodedProduct {
  readonly variant: ProductVariant;
  /** The quantity to add to the cart: the weight if the code comes from the label of a weighing scale, otherwise 1. */
  readonly quantity: number;
}

/**
 * Finds the product for a scanned or typed code. The code can be a barcode, a SKU, or the code on a label that a
 * weighing scale has printed.
 */
@Service()
export class CodeLookUpService {
  private readonly store = inject(Store);
  private readonly settings = inject(ShopSettings);
  private readonly sell = inject(SellService);
  private readonly registers = inject(RegisterService);
  private readonly products = inject(DashboardService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly lookUp = inject(LookUpService);
  private readonly priceMarker = inject(PriceSettingMarker);

  /**
   * Finds the product with this code. Returns `undefined` if no product at the register's location has this code, or if
   * the search has failed both in the back end and on the device.
   */
  async find(code: string): Promise<CodedProduct | undefined> {
    const answers = this.lookUp.ask(this.askBackEnd(code), () => this.askDevice(code));
    const variant = await firstValueFrom(answers, { defaultValue: undefined });
    if (!variant) return undefined;
    if (findExact([variant], code)) return { variant, quantity: 1 };
    if (variant.isWeightedScale && !this.isScaleKnown()) {
      // The code comes from the label of a weighing scale. The app needs the format of these labels to find the weight
      // or the price in the code, so load the format first.
      await this.askForScale();
      return this.isScaleKnown() ? this.find(code) : undefined;
    }
    const unitPrice = findStockRow(this.sell.sellingPoint, variant)?.retailPrice ?? 0;
    return { variant, quantity: weighedQuantity(this.scale, code, unitPrice) ?? 1 };
  }

  private get scale() {
    return this.store.selectSnapshot(SharedState.getWeightedConfiguration);
  }

  private isScaleKnown(): boolean {
    return Object.keys(this.scale).length > 0;
  }

  /**
   * Loads the settings for reading the barcodes that weighing scales print on their labels. The app requests them when
   * the sell page opens, but that request may have failed.
   */
  private async askForScale(): Promise<void> {
    await answerOf(this.settings.get('weightedConfiguration'), SCALE_LIMIT_MS).catch((error: unknown) =>
      console.warn('The format of scale labels could not be loaded.', error),
    );
  }

  private askBackEnd(code: string): Observable<ProductVariant | undefined> {
    const { stockLocationId: location } = this.sell.sellingPoint;
    const isLikeScales = parseWeighedBarcode(this.scale, code) !== code;
    const answer = forkJoin([
      this.registers.getVariantByScannerCode(code, location),
      // Search for the whole code as well, because a normal barcode can look like one printed by a weighing scale.
      // `getVariantByScannerCode` would not find such a product, because it searches only for the part that would be
      // the item code.
      isLikeScales
        ? this.products.getAllSearchProducts({ location, query: code, limit: 2, offset: 0 })
        : of([]),
    ]).pipe(map(([scanned, found]) => findExact(found, code) ?? (isVariant(scanned) ? scanned : undefined)));
    return this.priceMarker.withPriceSetting(answer, (variant) => (variant ? [variant] : []));
  }

  private async askDevice(code: string): Promise<ProductVariant | undefined> {
    const { stockLocationId } = this.sell.sellingPoint;
    const prices = this.store.selectSnapshot(SharedState.getUserPriceConfig);
    const stored = await this.sell.fetchSearchedVariant(stockLocationId, code, prices);
    return usableFromDevice(stored, this.connection.isOnline)?.[0];
  }
}

function isVariant(answer: Partial<ProductVariant>): answer is ProductVariant {
  return Boolean(answer.sku);
}
