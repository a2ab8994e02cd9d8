import type { SellCartLine } from '../../calc/pos-core/cart/build-sell-cart';
import type { Cart } from '../../calc/pos-core/cart/cart-types';
import { invoiceSnapshotService } from '../../calc/pos-core/snapshot/invoice-snapshot-service';
import type {
  CustomFieldEntry,
  InvoiceSnapshotOptions,
} from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { PrintTemplate, TemplateSettings } from '../../core/settings/print-template';
import type { Customer } from '../../offline/customers/customer';
import type { SellingPoint } from '../../products/stock/stock-availability';
import type { CartLine } from '../../sale/cart/cart-line';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { toLibraryCart } from '../../sale/cart/totals/library-cart';
import type { AssignedSalesman } from '../../sale/salesman/salesman';
import type { SaleFacts } from './sale-facts';
import { soldCodes, soldTracks } from './sold-tracks';

type SoldCart = Pick<
  Cart,
  | 'amountSummary'
  | 'discount'
  | 'discountSummary'
  | 'id'
  | 'lineItems'
  | 'priceMode'
  | 'promotionGroups'
  | 'taxSummary'
>;

/**
 * A sale in the format of the newer of the back end's two APIs. `offlineData` and `snapshot` are only filled in if the
 * device completes the sale offline.
 */
export interface SaleInvoicePayload {
  readonly completionDate: string;
  readonly customFieldsData: readonly CustomFieldEntry[];
  readonly notes: string;
  /** The date on which the payment is due. The receipt also shows this date as the date of supply. */
  readonly paymentDueDate: string;
  readonly payments: readonly {
    readonly amount: number;
    readonly paymentMethodId: number | undefined;
    readonly paymentMethodName: string;
    readonly paymentMethodType: string | undefined;
    readonly status: 'Approved';
    readonly type: string | undefined;
  }[];
  readonly cart: SoldCart;
  readonly registerId: number;
  readonly registerName: string;
  readonly shiftId: number | null | undefined;
  readonly stockLocationId: number;
  readonly salesman: AssignedSalesman | null;
  readonly customer: Customer | '';
  readonly sourceId: 0;
  readonly platform: 'AndroidApp';
  readonly source: 'POS';
  readonly type: 'B2C';
  readonly offlineData: null;
  readonly status: 'Completed';
  readonly templateSettings: TemplateSettings;
  readonly snapshot: null;
  readonly timezoneOffset: string;
}

/** A sale, together with the data that the device needs to create the receipt without a network. */
export interface SaleInvoiceRequest {
  readonly payload: SaleInvoicePayload;
  readonly options: InvoiceSnapshotOptions;
  readonly isB2BWithZatca: false;
  readonly timezone: string | undefined;
}

/**
 * Finds the print template for the customer's receipt. Type 1 is the receipt (type 2 is for kitchen tickets). Templates
 * with a version other than 2 are ignored.
 */
export function saleTemplateOf(templates: readonly PrintTemplate[]): PrintTemplate | undefined {
  return templates.find(({ typeId, versionNumber }) => typeId === 1 && versionNumber === 2);
}

/**
 * Converts the cart to the format of the calculation library (`src/calc/pos-core`), and adds the sold serial numbers,
 * batches and gift card codes.
 */
export function buildSoldCart(sale: CartSnapshot, register: SellingPoint): Cart {
  const tracks = soldTracks(sale.lines, register);
  const complete = (sold: SellCartLine, line: CartLine): SellCartLine => ({
    ...sold,
    batches: (tracks.get(line) ?? []).map(({ id = 0, trackNo, quantity }) => ({
      id,
      trackNo,
      availableQuantity: quantity,
      quantity,
    })),
    eCards: soldCodes(line).map(({ id, code }) => ({ id, code })),
  });
  return toLibraryCart(sale, sale.rules, { id: sale.saleId, complete });
}

export function buildSaleInvoicePayload(cart: Cart, facts: SaleFacts, now = new Date()): SaleInvoiceRequest {
  const { register, user, templates, customer, salesman, payments, dateOfSupply } = facts;
  const time = now.toISOString();
  return {
    payload: {
      completionDate: time,
      customFieldsData: [],
      notes: '',
      paymentDueDate: dateOfSupply ? new Date(`${dateOfSupply}T00:00`).toISOString() : time,
      payments: payments.map(({ amount, PaymentMethod: { id, name, type } }) => ({
        amount,
        paymentMethodId: id,
        paymentMethodName: name,
        paymentMethodType: type,
        status: 'Approved',
        type,
      })),
      cart: soldPartOf(cart),
      registerId: register.id,
      registerName: register.name,
      shiftId: register.shiftId,
      stockLocationId: register.stockLocationId,
      salesman,
      customer: customer ?? '',
      sourceId: 0,
      platform: 'AndroidApp',
      source: 'POS',
      type: 'B2C',
      offlineData: null,
      status: 'Completed',
      templateSettings: saleTemplateOf(templates)?.settings ?? {},
      snapshot: null,
      timezoneOffset: String(now.getTimezoneOffset()),
    },
    options: snapshotOptions(facts, now),
    isB2BWithZatca: false,
    timezone: user.timezone,
  };
}

function soldPartOf(cart: Cart): SoldCart {
  return {
    amountSummary: cart.amountSummary,
    discount: cart.discount,
    discountSummary: cart.discountSummary,
    id: cart.id,
    lineItems: cart.lineItems.map((line) => ({
      ...line,
      extras: line.extras.filter(({ quantity }) => quantity > 0),
    })),
    priceMode: cart.priceMode,
    promotionGroups: cart.promotionGroups,
    taxSummary: cart.taxSummary,
  };
}

/**
 * Collects the data for the receipt. The receipt always shows the address of the merchant's default branch, even if the
 * sale is made in another branch.
 */
function snapshotOptions(
  { register, user, salesman, payments }: SaleFacts,
  now: Date,
): InvoiceSnapshotOptions {
  const location = user.locations?.find(({ isDefault }) => isDefault) ?? register.StockLocation;
  return {
    invoiceNumber: null,
    merchant: {
      id: user.id,
      address: user.companyAddress,
      commercialNumber: user.commercialRegisterNumber,
      logoUrl: user.logoUrl,
      name: user.companyName,
      vatNumber: user.vatNumber,
    },
    merchantLocation: {
      id: location?.id ?? register.stockLocationId,
      address: location ? invoiceSnapshotService.getMerchantAddress(location) : '',
      registerId: register.id,
      registerName: register.name,
      salesman: salesman?.name,
      salesmanId: salesman?.id,
      name: location?.name ?? '',
    },
    templateVersionNumber: 2,
    userId: user.id,
    username: user.name,
    payments: payments.map(({ amount, PaymentMethod: { id = 0, name } }) => ({
      id: 0,
      methodId: id,
      methodName: name,
      paymentAmount: amount,
      date: now,
      formattedDate: now.toISOString(),
      userId: user.id,
      username: user.name,
      paymentNumber: null,
    })),
  };
}
