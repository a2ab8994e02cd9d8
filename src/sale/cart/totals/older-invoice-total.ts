import { mapVariantToInvoicesForSellPos } from '../../../calc/service-common/pos-invoice/map-sale-lines';
import { posInvoiceCalculationService as money } from '../../../calc/service-common/pos-invoice/pos-invoice-calculation-service';
import { TaxationType } from '../../../core/app-constants';
import type { CartRules, SaleCart } from '../sale-cart';
import { findTax } from './line-totals';

/**
 * Calculates the total of a cart for the back end's older API. Uses the same steps and the same rounding as the back
 * end, because the back end refuses a sale if the payment is even one halala (0.01 SAR) too low.
 */
export function getOlderInvoiceTotal(
  { lines, generalDiscount }: Pick<SaleCart, 'lines' | 'generalDiscount'>,
  { taxes, priceConfiguration, register }: CartRules,
): { readonly tax: number; readonly total: number; readonly round: (amount: number) => number } {
  const sold = lines.map((line, position) => ({
    tax: findTax(line.variant, taxes, register),
    // The calculation needs a different SKU for each line, but two lines can have the same SKU, for example a pack and
    // a single unit. So use the line's position instead.
    sku: String(position),
    line,
  }));
  const rows = mapVariantToInvoicesForSellPos(
    sold.map(({ sku, line }) => ({
      sku,
      name: line.name,
      price: line.price,
      quantity: line.quantity,
      discountPercentage: line.discountUpdated ? 0 : line.discountPercentage,
      promotionId: line.promotionId,
      promotion: line.promotionPayload,
      promotionQuantity: Number(line.promotionQuantity),
      extras: line.extras,
    })),
    sold.map(({ sku, tax, line: { variant } }) => ({
      id: variant.id,
      sku,
      type: 'child',
      ProductVariantToStockLocations: [{ taxId: tax?.id }],
    })),
    sold.flatMap(({ tax }) => tax ?? []),
    priceConfiguration.sellTaxStatus ?? TaxationType.EXCLUSIVE,
    '',
    generalDiscount.amount,
    generalDiscount.type,
  );
  const tax = money.calculateTotalTax(rows);
  return {
    tax,
    total: money.add(money.calculateSubtotalTaxExclusive(rows), tax),
    round: (amount) => money.roundTo2Decimals(amount),
  };
}
