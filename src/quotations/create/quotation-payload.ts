import { formatDate } from '@angular/common';
import { DATE_FORMAT, DiscountKind } from '../../core/app-constants';
import { PrecisionMath } from '../../core/money/precision-math';
import { flatAddress } from '../../customers/flat-address';
import type { Customer } from '../../offline/customers/customer';
import type { CartLine } from '../../sale/cart/cart-line';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import type {
  QuotationCreatePayload,
  QuotationCustomerData,
  QuotationDiscountEntry,
  QuotationTaxEntry,
} from '../quotation';
import { getLineTaxEntry, quoteLine } from './quote-line';

const DAY_MS = 24 * 60 * 60 * 1000;

export interface QuotationContext {
  readonly stockLocationId: number;
  readonly registerId: number;
  readonly merchantId: number;
  readonly salesmanId: number | null;
}

export interface QuotationForm {
  /** The last day on which the quotation is valid, such as "2024-03-05". */
  readonly expiryDay: string;
  readonly terms: string;
  /**
   * The selected customer, or one of these values:
   * - `undefined`: the cashier hasn't selected any customer. The back end gets all customer fields, but only the
   *   country is filled in.
   * - `null`: the cashier has removed the selected customer. The back end gets only an empty name.
   */
  readonly customer: Customer | null | undefined;
  readonly openedAt: Date;
}

/**
 * Creates the request for a new quotation from the cart and the form. The totals are copied from the cart, so the
 * quotation shows the same amounts as the cart.
 */
export function quotationPayload(
  cart: CartSnapshot,
  context: QuotationContext,
  { expiryDay, terms, customer, openedAt }: QuotationForm,
): QuotationCreatePayload {
  const { total, tax, discount } = cart.totals;
  const { priceConfiguration, weightUnit } = cart.rules;
  const name = customer === undefined ? null : (customer?.name ?? '');
  const customerData = customerDataOf(customer);
  return {
    tempCustData: name,
    expiryDate: `${expiryDay}T00:00:00.000Z`,
    issueDate: openedAt.toISOString(),
    ...context,
    customerId: customer?.id ?? null,
    customerData: { ...customerData, name: customerData.name ?? name },
    discountsJson: JSON.stringify(discountsOf(cart)),
    taxJson: JSON.stringify(taxesOf(cart.lines)),
    totalTax: tax,
    totalDiscount: discount,
    totalPriceTaxInclusive: total,
    subtotalTaxExclusive: PrecisionMath.add(PrecisionMath.subtract(total, tax), discount),
    totalTaxInclusive: null,
    terms,
    createdAt: openedAt.toISOString(),
    updatedAt: null,
    VariantToQuotations: cart.lines.map((line) => quoteLine(line, cart)),
    promotionsJson: null,
    sellType: cart.priceMode,
    ...(weightUnit && { unit: weightUnit }),
    priceConfigurationJson: priceConfiguration,
  };
}

/** Returns the date that is `days` days from today, such as "2024-03-05". Uses the device's time zone. */
export function dayFromNow(days: number): string {
  return formatDate(Date.now() + days * DAY_MS, DATE_FORMAT, 'en-US');
}

function customerDataOf(customer: Customer | null | undefined): QuotationCustomerData {
  if (customer === null) return {};
  if (!customer) {
    const unknown = {
      id: null,
      name: null,
      vatNumber: null,
      commercialRegisterNumber: null,
      nationalId: null,
    };
    const place = { countryKey: 'SA', city: null, district: null, streetName: null };
    return { ...unknown, ...place, buildingNo: '', additionalNumber: '', mobileNumber: '' };
  }
  const { countryKey, city, district, streetName, buildingNo, additionalNumber } = flatAddress(customer);
  return {
    id: customer.id,
    name: customer.name,
    vatNumber: customer.vatNumber,
    commercialRegisterNumber: customer.commercialRegisterNumber,
    nationalId: customer.nationalId,
    countryKey,
    city,
    district,
    streetName,
    buildingNo,
    additionalNumber,
    mobileNumber: customer.mobileNumber,
  };
}

function discountsOf({ generalDiscount, totals }: CartSnapshot): readonly QuotationDiscountEntry[] {
  const { type, amount } = generalDiscount;
  if (amount === 0) return [];
  return [
    {
      name: 'Other Discount',
      discountType: DiscountKind.DISCOUNT,
      value: totals.discount,
      type,
      discount: amount,
    },
  ];
}

/** Returns the total tax for each tax code, after the discount on the whole cart. */
function taxesOf(lines: readonly CartLine[]): readonly QuotationTaxEntry[] {
  const byCode = new Map<string | undefined, QuotationTaxEntry>();
  for (const line of lines) {
    const { code, name, rate, value } = getLineTaxEntry(line);
    const known = byCode.get(code) ?? { code, name, rate, value: 0 };
    byCode.set(code, { ...known, value: PrecisionMath.add(known.value, value) });
  }
  return [...byCode.values()];
}
