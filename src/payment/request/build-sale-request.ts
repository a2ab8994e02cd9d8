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

/** Builds the request for a sale. `attemptId` is the sale's ID if the phone is the card terminal. */
export function buildSaleRequest(
  cart: CartSnapshot,
  facts: SaleFacts,
  attemptId: string = crypto.randomUUID(),
): SaleRequest {
  const isByPhone = facts.payments.some(({ PaymentMethod: { type } }) => type === PaymentMethodType.SOFTPOS);
  // The phone's card terminal may decline the card after the sale was stored. So keep the cart's own ID free for
  // another sale.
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

/** Builds the kitchen tickets before the sold cart is emptied, because the product categories are lost then. */
function ticketsOf({ lines, rules }: CartSnapshot, { templates }: SaleFacts): readonly TemplatePrintJob[] {
  const isMultiple = settingValueOf(rules.posSettings, PosSettingKey.MultiTemplate) === SETTING_VALUE_ON;
  return isMultiple ? splitInvoiceByTemplates(lines, templates, rules.categories) : [];
}

function olderReceiptFacts({ lines, rules }: CartSnapshot, facts: SaleFacts): OlderReceiptFacts {
  const { weightUnit, priceConfiguration } = rules;
  const { register, customer, templates, user } = facts;
  const { name, companyName, vatNumber } = user;
  const settings = saleTemplateOf(templates)?.settings ?? {};
  // The tax list on the device may lack a new tax. So add the taxes that are stored with the products.
  const known = [...lines.flatMap(({ taxDetails }) => taxDetails ?? []), ...rules.taxes];
  const taxes = [...new Map(known.map((tax) => [tax.id, tax])).values()];
  return {
    ...{ register, customer, settings, taxes, weightUnit, priceConfiguration },
    goods: lines.flatMap((line) => toStoredVariants(line, register)),
    merchant: { name, companyName, vatNumber },
  };
}
