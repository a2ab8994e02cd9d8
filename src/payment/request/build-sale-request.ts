import { PaymentMethodType, PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { roundAsPrinted } from '../../core/money/money-helpers';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { splitInvoiceByTemplates, type TemplatePrintJob } from '../../receipts/kitchen-tickets';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { buildSaleInvoicePayload, buildSoldCart, saleTemplateOf } from './newer-sale';
import { buildOlderSale } from './older-sale';
import type { SaleFacts } from './sale-facts';
import type { OlderReceiptFacts, SaleRequest } from './sale-request';
import { toStoredVariants } from './to-stored-variants';

/**
 * Thrown if the back end would record a different total from the one that the cashier sees. The customer must not be
 * charged in this case.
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
  const isWhole = sold.lineItems.length === sale.lines.length;
  if (!isWhole || roundAsPrinted(sold.amountSummary.total) !== total)
    throw new DifferentTotalError('The back end would record a different total than the cashier sees.');
  const { payload: body, options, timezone } = buildSaleInvoicePayload(sold, facts);
  return { family: 'newer', ...common, body, receipt: { options, timezone } };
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
