import { PaymentMethodType, PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { roundAsShown } from '../../core/money/money-helpers';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { splitInvoiceByTemplates, type TemplatePrintJob } from '../../receipts/kitchen-tickets';
import { cartGoods } from './cart-goods';
import { buildSaleInvoicePayload, buildSoldCart, saleTemplateOf } from './newer-sale';
import { buildOlderSale } from './older-sale';
import type { SaleFacts } from './sale-facts';
import type { OlderReceiptFacts, SaleRequest } from './sale-request';

/** What would be recorded isn’t what the cashier sees: nothing may be charged for it. */
export class DifferentTotalError extends Error {
  override readonly name = 'DifferentTotalError';
}

/**
 * A sale has the id of its cart, which can be sold once. One that a phone has to charge first may never become a
 * sale: it has an id of its own, so that the cart can still be paid otherwise.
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
  if (!isWhole || roundAsShown(sold.amountSummary.total) !== total) throw new DifferentTotalError();
  const { payload: body, options, timezone } = buildSaleInvoicePayload(sold, facts);
  return { family: 'newer', ...common, body, receipt: { options, timezone } };
}

/** Made now, since the cart alone knows the categories of what is sold. */
function ticketsOf({ lines, rules }: CartSnapshot, { templates }: SaleFacts): readonly TemplatePrintJob[] {
  const isMultiple = settingValueOf(rules.posSettings, PosSettingKey.MultiTemplate) === SETTING_VALUE_ON;
  return isMultiple ? splitInvoiceByTemplates(lines, templates, rules.categories) : [];
}

function olderReceiptFacts({ lines, rules }: CartSnapshot, facts: SaleFacts): OlderReceiptFacts {
  const { weightUnit, priceConfiguration } = rules;
  const { register, customer, templates, user } = facts;
  const { name, companyName, vatNumber } = user;
  const settings = saleTemplateOf(templates)?.settings ?? {};
  // Goods can be taxed before the till’s list has their tax.
  const known = [...lines.flatMap(({ taxDetails }) => taxDetails ?? []), ...rules.taxes];
  const taxes = [...new Map(known.map((tax) => [tax.id, tax])).values()];
  return {
    ...{ register, customer, settings, taxes, weightUnit, priceConfiguration },
    goods: lines.flatMap((line) => cartGoods(line, register)),
    merchant: { name, companyName, vatNumber },
  };
}
