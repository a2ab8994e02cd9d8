import { Service } from '@angular/core';
import { TrackType, VariantType } from '../app-constants';
import { ProductType } from '../app-enums';

/** What an add-to-cart event needs to know of a variant. */
export interface AddedVariant {
  readonly trackType?: string | null;
  readonly type?: string;
  readonly Product?: { readonly type?: string };
}

export interface ClickedProduct {
  readonly type?: string;
  readonly ProductVariants?: readonly AddedVariant[];
}

const addEventTypes: Readonly<Record<string, string>> = {
  [ProductType.SIMPLE]: 'simple',
  [ProductType.VARIANT]: 'variant',
  [ProductType.COMPOSITE]: 'composite',
};

/** Where analytics would hear what the app is used for; nothing is sent. */
@Service()
export class UsageEvents {
  log(_name: string, _params: Readonly<Record<string, unknown>>): void {}

  showScreen(_name: string): void {}

  addedBySearchOrScan(variant: AddedVariant, eventName: string): void {
    const type = variant.trackType
      ? variant.trackType === TrackType.SERIAL
        ? 'track_by_serial'
        : 'track_by_batch'
      : variant.type === VariantType.Package
        ? 'packed'
        : addEventTypes[variant.Product?.type ?? ''];
    if (type) this.log(eventName, { type });
  }

  addedByClick(product: ClickedProduct): void {
    const trackType = product.ProductVariants?.find((variant) => variant.trackType)?.trackType;
    const type = trackType
      ? trackType === TrackType.BATCH
        ? 'track_by_batch'
        : 'track_by_serial'
      : addEventTypes[product.type ?? ''];
    if (type) this.log('add_by_click', { type });
  }
}
