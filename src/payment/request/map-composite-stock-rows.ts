import type { SoldChild } from '../../calc/service-common/pos-invoice/sale-request';
import type { CompositePart } from '../../products/variant-types';
import { findStockRow } from '../../products/stock/stock-availability';

/** A part of a composite on its way to the back end. */
export interface CompositeStockRow extends SoldChild {
  /** amount of the part in one composite */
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
