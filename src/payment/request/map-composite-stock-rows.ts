import type { SoldChild } from '../../calc/service-common/pos-invoice/sale-request';
import { findStockRow } from '../../products/stock/stock-availability';
import type { CompositePart } from '../../products/variant-types';

/** A part of a composite product, in the format of the back end. */
export interface CompositeStockRow extends SoldChild {
  /** How many units of this part are in one composite product. */
  readonly rate: number;
  readonly name: string;
  readonly productVariantId: number;
  readonly availableLocationQuantity: number;
}

export function mapCompositeStockRows(
  parts: readonly CompositePart[],
  stockLocationId: number,
): CompositeStockRow[] {
  return parts.flatMap(({ rate, ProductVariant: variant }) =>
    variant
      ? {
          sku: variant.sku,
          rate,
          name: variant.name,
          productVariantId: variant.id,
          availableLocationQuantity: findStockRow({ stockLocationId }, variant)?.quantity ?? 0,
        }
      : [],
  );
}
