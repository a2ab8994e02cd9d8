import { PaymentMethodType, PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { splitInvoiceByTemplates, type TemplatePrintJob } from '../../receipts/kitchen-tickets';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { calculateTotals } from '../../sale/cart/totals/calculate-totals';
import { buildSaleInvoicePayload, buildSoldCart, saleTemplateOf } from './newer-sale';
import { buildOlderSale } from './older-sale';
import type { SaleFacts } from './sale-facts';
import type { OlderReceiptFacts, SaleRequest } from './sale-request';
import { toStoredVariants } from './to-stored-variants';

/** By how much the payments may differ from the total, in SAR, because each of them is rounded. */
const ROUNDING = 0.01;

/**
 * Thrown if the products, the payments and the total that the cashier sees don't agree. The customer must not be charged
 * in this case.
 */
export class DifferentTotalError extends Error {
  override readonly name = 'DifferentTotalError';
}

/**
 * Builds the request for a sale. The back end stores only one sale per ID, so the sale normally uses the cart's ID.
 * This way, the same cart can't be recorded as two sales.
 *
 * A card payment on the phone itself uses `attemptId` instead, because the back end stores this sale before the card is
 * charged. If the card is declined, the cart's ID is still free, and the customer can pay in another way, such as cash.
 */
export function buildSaleRequest(
  cart: CartSnapshot,
  facts: SaleFacts,
  attemptId: string = crypto.randomUUID(),
): SaleRequest {
  checkTotal(cart, facts);
  const isByPhone = facts.payments.some(({ PaymentMethod: { type } }) => type === PaymentMethodType.SOFTPOS);
  const id = isByPhone ? attemptId : cart.saleId;
  const sale = { ...cart, saleId: id };
  const { total } = sale.totals;
  const { register, change } = facts;
  const common = {
    ...{ id, cartId: cart.saleId, registerId: register.id, total, change },
    tickets: ticketsOf(sale, facts),
  };
  if (!sale.rules.isPosReborn) {
    const [body, receipt] = [buildOlderSale(sale, facts), olderReceiptFacts(sale, facts)];
    return { family: 'older', ...common, body, receipt };
  }

  const sold = buildSoldCart(sale, register);
  if (sold.lineItems.length !== sale.lines.length)
    throw new DifferentTotalError('The back end would not record all products of the cart.');
  const { payload: body, options, timezone } = buildSaleInvoicePayload(sold, facts);
  return { family: 'newer', ...common, body, receipt: { options, timezone } };
}

/**
 * Checks that the payments cover exactly what the products cost. Another tab can change the cart after the cashier has
 * entered the payments. If the device is full, the cart can even have a total that belongs to other products. So don't
 * rely on this total, but calculate it again.
 */
function checkTotal(cart: CartSnapshot, { payments, missing, customer }: SaleFacts): void {
  const { total } = calculateTotals(cart, cart.rules).totals;
  // Only a known customer can pay later.
  const covered = sumOf([...payments.map(({ amount }) => amount), customer ? missing : 0]);
  if (total !== cart.totals.total || Math.abs(PrecisionMath.subtract(covered, total)) > ROUNDING)
    throw new DifferentTotalError('The products, the payments and the total of the cart do not agree.');
}

/**
 * Builds the kitchen tickets for a sale. This has to happen before the sale is sent: a product's category determines
 * which kitchen ticket the product is printed on, and the categories are no longer available once the cart has been
 * emptied after the sale.
 */
function ticketsOf({ lines, rules }: CartSnapshot, { templates }: SaleFacts): readonly TemplatePrintJob[] {
  const isMultiple = settingValueOf(rules.posSettings, PosSettingKey.MultiTemplate) === SETTING_VALUE_ON;
  return isMultiple ? splitInvoiceByTemplates(lines, templates, rules.categories) : [];
}

function olderReceiptFacts({ lines, rules }: CartSnapshot, facts: SaleFacts): OlderReceiptFacts {
  const { weightUnit, priceConfiguration } = rules;
  const { register, customer, templates, user } = facts;
  const { name, companyName, vatNumber } = user;
  const settings = saleTemplateOf(templates)?.settings ?? {};
  // An offline sale needs the taxes of all its products. The tax list on the device (`rules.taxes`) may not contain a
  // new tax yet, so add the taxes that are stored with the products.
  const known = [...lines.flatMap(({ taxDetails }) => taxDetails ?? []), ...rules.taxes];
  const taxes = [...new Map(known.map((tax) => [tax.id, tax])).values()];
  return {
    ...{ register, customer, settings, taxes, weightUnit, priceConfiguration },
    goods: lines.flatMap((line) => toStoredVariants(line, register)),
    merchant: { name, companyName, vatNumber },
  };
}
