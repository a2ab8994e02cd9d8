import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom, forkJoin, map, type Observable, of } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import { SharedState } from '../../state/shared-state';
import { ShopSettings } from '../../state/shop-settings';
import { LookUpService } from '../../offline/catalogue/look-up-service';
import { DashboardService } from '../../sale/look-ups/dashboard-service';
import { PricedGoods } from '../../sale/look-ups/priced-goods';
import type { ProductVariant } from '../../products/variant-types';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { RegisterService } from '../../registers/register-service';
import { parseWeighedBarcode, weighedQuantity } from '../../sale/parse-weighed-barcode';
import { SellService } from '../../sale/sell-service';
import { findStockRow } from '../../products/stock/stock-availability';
import { deviceAnswer } from '../product-need';
import { findExact } from './find-exact';

/** A customer waits no longer for it. */
const SCALE_LIMIT_MS = 2_000;

/** What a code stands for. */
export interface CodedProduct {
  readonly variant: ProductVariant;
  /** what a scale has weighed, otherwise 1 */
  readonly quantity: number;
}

/** Finds the product behind a scanned code: by its barcode, else its SKU, else as a scale's label. */
@Service()
export class CodeLookUpService {
  private readonly store = inject(Store);
  private readonly settings = inject(ShopSettings);
  private readonly sell = inject(SellService);
  private readonly registers = inject(RegisterService);
  private readonly products = inject(DashboardService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly lookUp = inject(LookUpService);
  private readonly priced = inject(PricedGoods);

  /** Undefined when the shop doesn't keep it here, or nobody could say. */
  async find(code: string): Promise<CodedProduct | undefined> {
    const answers = this.lookUp.ask(this.askBackEnd(code), () => this.askDevice(code));
    const variant = await firstValueFrom(answers, { defaultValue: undefined });
    if (!variant) return undefined;
    if (findExact([variant], code)) return { variant, quantity: 1 };
    if (variant.isWeightedScale && !this.isScaleKnown()) {
      // Its label says how much it is, and can't be read yet.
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

  /** The sign-in's first answers may have failed. */
  private async askForScale(): Promise<void> {
    await answerOf(this.settings.get('weightedConfiguration'), SCALE_LIMIT_MS).catch((error: unknown) =>
      console.warn('Labels of scales can’t be read yet.', error),
    );
  }

  private askBackEnd(code: string): Observable<ProductVariant | undefined> {
    const { stockLocationId: location } = this.sell.sellingPoint;
    const isLikeScales = parseWeighedBarcode(this.scale, code) !== code;
    const answer = forkJoin([
      this.registers.getVariantByScannerCode(code, location),
      // The scanner's look-up reads no more than the item code of a code that begins like a scale's.
      isLikeScales
        ? this.products.getAllSearchProducts({ location, query: code, limit: 2, offset: 0 })
        : of([]),
    ]).pipe(map(([scanned, found]) => findExact(found, code) ?? (isVariant(scanned) ? scanned : undefined)));
    return this.priced.of(answer, (variant) => (variant ? [variant] : []));
  }

  private async askDevice(code: string): Promise<ProductVariant | undefined> {
    const { stockLocationId } = this.sell.sellingPoint;
    const prices = this.store.selectSnapshot(SharedState.getUserPriceConfig);
    const stored = await this.sell.fetchSearchedVariant(stockLocationId, code, prices);
    const found = deviceAnswer(stored, this.connection.isOnline) ?? [];
    // A pack may have the SKU of its unit, and a barcode of its own.
    return findExact(found, code) ?? found[0];
  }
}

function isVariant(answer: Partial<ProductVariant>): answer is ProductVariant {
  return Boolean(answer.sku);
}
