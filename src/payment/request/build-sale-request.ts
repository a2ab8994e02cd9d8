import { roundAmount } from '../../core/money/money-helpers';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { buildSaleInvoicePayload, buildSoldCart } from './newer-sale';
import { buildOlderSale } from './older-sale';
import type { SaleFacts } from './sale-facts';
import type { SaleRequest } from './sale-request';

/** What would be recorded isn’t what the cashier sees: nothing may be charged for it. */
export class DifferentTotalError extends Error {
  override readonly name = 'DifferentTotalError';
}

export function buildSaleRequest(sale: CartSnapshot, facts: SaleFacts): SaleRequest {
  const { total } = sale.totals;
  const registerId = facts.register.id;
  if (!sale.rules.isPosReborn)
    return { family: 'older', registerId, total, body: buildOlderSale(sale, facts) };

  const cart = buildSoldCart(sale, facts.register);
  const isWhole = cart.lineItems.length === sale.lines.length;
  if (!isWhole || roundAmount(cart.amountSummary.total) !== total) throw new DifferentTotalError();
  return { family: 'newer', registerId, total, body: buildSaleInvoicePayload(cart, facts).payload };
}
