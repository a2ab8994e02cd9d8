import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { answerOf } from '../../core/http/answer-of';
import { SharedState } from '../../state/shared-state';
import { DashboardService } from '../../offline/catalogue/state/dashboard-service';
import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { RegisterService } from '../../registers/register-service';
import { parseWeighedBarcode, weighedQuantity } from '../../sale/parse-weighed-barcode';
import { SellService } from '../../sale/sell-service';
import { findStockRow } from '../../sale/stock/stock-availability';
import { findExact } from './find-exact';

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
  private readonly sell = inject(SellService);
  private readonly registers = inject(RegisterService);
  private readonly products = inject(DashboardService);
  private readonly connection = inject(OnlineOfflineService);

  /** Undefined when the shop doesn't keep it here; rejects when nobody could say. */
  async find(code: string): Promise<CodedProduct | undefined> {
    const variant = await (this.connection.isOnline ? this.askBackEnd(code) : this.askDevice(code));
    if (!variant) return undefined;
    if (findExact([variant], code)) return { variant, quantity: 1 };
    const unitPrice = findStockRow(this.sell.sellingPoint, variant)?.retailPrice ?? 0;
    return { variant, quantity: weighedQuantity(this.scale, code, unitPrice) ?? 1 };
  }

  private get scale() {
    return this.store.selectSnapshot(SharedState.getWeightedConfiguration);
  }

  private async askBackEnd(code: string): Promise<ProductVariant | undefined> {
    const { stockLocationId: location } = this.sell.sellingPoint;
    const isLikeScales = parseWeighedBarcode(this.scale, code) !== code;
    const [scanned, found] = await Promise.all([
      answerOf(this.registers.getVariantByScannerCode(code, location)),
      // The scanner's look-up reads no more than the item code of a code that begins like a scale's.
      isLikeScales
        ? answerOf(this.products.getAllSearchProducts({ location, query: code, limit: 2, offset: 0 }))
        : [],
    ]);
    return findExact(found, code) ?? (isVariant(scanned) ? scanned : undefined);
  }

  private async askDevice(code: string): Promise<ProductVariant | undefined> {
    const { stockLocationId } = this.sell.sellingPoint;
    const prices = this.store.selectSnapshot(SharedState.getUserPriceConfig);
    const found = await this.sell.fetchSearchedVariant(stockLocationId, code, prices);
    if (!found) throw new Error('The products on this device can’t be searched.');
    // A pack may have the SKU of its unit, and a barcode of its own.
    return findExact(found, code) ?? found[0];
  }
}

function isVariant(answer: Partial<ProductVariant>): answer is ProductVariant {
  return Boolean(answer.sku);
}
