import { Service } from '@angular/core';
import { TrackType, VariantType } from '../app-constants';
import { ProductType } from '../app-enums';

/**
 * The app logs a usage event for each product that the user adds to the cart. These fields tell what kind of product it
 * is, for example a pack or a product with serial numbers.
 */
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

/**
 * A placeholder for an analytics service. The app logs events here, such as an added product, but they are discarded.
 */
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
