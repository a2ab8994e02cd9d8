import type { Catalogue } from './catalogue/catalogue';
import type { Announcements } from './cloud/events';
import type { StoredDocument } from './cloud/stored-document';
import type { CustomerBook } from './customers/customer-book';
import type { OnlineOrder } from './dashboard/online-order';
import type { IdentityTokens } from './sign-in/identity-tokens';
import type { PriceSettings, Tax } from './sign-in/taxes';
import type { RequestLog } from './http/request-log';
import type { ShopPrinters } from './printers/shop-printers';
import type { Quotation } from './quotations/quotation';
import type { InvoiceBook } from './sales/invoice-book';
import type { CardTerminal, Deal } from './terminals/card-terminal';

/**
 * Everything that the routes share. A reset replaces `state` and `switches` as a whole, so read them on each request.
 */
export interface BackEnd {
  state: State;
  switches: Switches;
  readonly tokens: IdentityTokens;
  readonly announcements: Announcements;
  readonly log: RequestLog;
  readonly printers: ShopPrinters;
}

export interface State {
  readonly users: readonly User[];
  /** The merchants by schema name. `User.schemaName` says to which merchant a user belongs. */
  readonly merchants: ReadonlyMap<string, Merchant>;
  /** The documents of the simulated document store, by collection. */
  readonly documents: Map<string, StoredDocument[]>;
  readonly remoteConfiguration: Record<RemoteConfigurationKey, string>;
  readonly pushes: PushMessage[];
}

export type RemoteConfigurationKey = 'userPoolId' | 'clientId' | 'updateDetails' | 'marketingPopupMobile';

export interface PushMessage {
  readonly n: number;
  readonly data: Readonly<Record<string, unknown>>;
}

export interface User {
  readonly id: number;
  readonly email: string;
  readonly name: string;
  readonly password: string;
  readonly schemaName: string;
  readonly disabled: boolean;
  readonly permissions: readonly string[];
  /** The largest discount that the user may give, in percent. `undefined` means no limit. */
  readonly maxDiscount?: number;
  readonly flags: Record<string, boolean>;
}

/** A merchant with all its data. Users of one merchant never see the data of another. */
export interface Merchant {
  readonly schemaName: string;
  readonly company: Company;
  /** The merchant's ID at the vendor of the card terminals. `undefined` until the merchant has terminals. */
  terminalMerchantId?: string;
  readonly terminals: CardTerminal[];
  /**
   * Maps the ID of a user to the card terminal that takes the user's payments: the one for which the user last got a
   * token.
   */
  readonly terminalOfUser: Map<number, string>;
  /** The stages that the merchant's request for card terminals has reached, oldest first. */
  readonly deals: Deal[];
  readonly subscribedApps: readonly string[];
  readonly locations: readonly StockLocation[];
  readonly staff: readonly StaffMember[];
  readonly paymentMethods: readonly PaymentMethod[];
  readonly taxes: readonly Tax[];
  readonly prices: PriceSettings;
  /** Point-of-sale settings by name. All values are strings; "1" means on. */
  readonly settings: Map<string, string>;
  readonly weighedProducts: WeighedProducts;
  readonly templates: readonly PrintTemplate[];
  /** The devices that receive push messages, by push token. */
  readonly devices: Map<string, { userId: number; language: string }>;
  readonly registers: readonly Register[];
  readonly shifts: Shift[];
  readonly catalogue: Catalogue;
  readonly customers: CustomerBook;
  readonly invoices: InvoiceBook;
  readonly quotations: Quotation[];
  /** Orders from the merchant's connected online shops. */
  readonly orders: OnlineOrder[];
  /** Monthly sales targets in SAR. `targetKey` builds the keys from branch and month. */
  readonly targets: Map<string, number>;
}

export interface Company {
  readonly companyName: string;
  readonly companyAddress: string;
  readonly commercialRegisterNumber: string;
  readonly vatNumber: string;
  readonly taxNumber: string;
  readonly timezone: string;
  readonly logoUrl: string;
}

export interface StockLocation {
  readonly id: number;
  readonly name: string;
  readonly isDefault: boolean;
  readonly buildingNo: string;
  readonly streetName: string;
  readonly districtName: string;
  readonly city: string;
  readonly zipCode: string;
  readonly countryKey: string;
  readonly country: string;
}

/** A member of the shop's staff. The app offers only active ones as salesmen. */
export interface StaffMember {
  readonly id: number;
  readonly name: string;
  readonly status: 'Active' | 'Inactive';
}

export interface PaymentMethod {
  readonly id: number;
  readonly name: string;
  readonly type: 'Cash' | 'Card' | 'CreditCard' | 'Post' | 'DebitCard' | 'SoftPos' | 'Other';
}

export interface Register {
  readonly id: number;
  readonly name: string;
  readonly locationId: number;
  readonly layoutId: number;
  /** The payment methods in the order in which the app shows them. */
  readonly paymentMethods: readonly PaymentMethod[];
  status: 'Opened' | 'Closed' | 'Inactive';
  openedByUserId: number | null;
  shiftId: number | null;
  /** The device that may sell on this register; only one may at a time. */
  sellingSession?: { readonly token: string; readonly userId: number };
}

/** The time from opening a register to closing it, with all money that the register took or paid out. */
export interface Shift {
  readonly id: number;
  readonly registerId: number;
  readonly userId: number;
  readonly openedAt: Date;
  closedAt?: Date;
  /** The report as it was printed at the closing. Sales that devices upload later don't change it. */
  closingReport?: object;
  readonly openingAmount: number;
  readonly entries: ShiftEntry[];
}

/** All amounts are positive. `payments` holds the money that customers paid or, for returns, got back. */
export type ShiftEntry =
  | (ShiftTrade & { readonly kind: 'sale' })
  | (ShiftTrade & { readonly kind: 'return' })
  | { readonly kind: 'collected debit'; readonly payments: readonly ShiftPayment[] }
  | {
      readonly kind: 'addition' | 'withdrawal' | 'expense';
      readonly paymentMethodId: number;
      readonly amount: number;
    };

interface ShiftTrade {
  readonly withoutTax: number;
  readonly tax: number;
  readonly discount: number;
  readonly payments: readonly ShiftPayment[];
  /** The amount sold on credit or, for a return, taken off the customer's debt. */
  readonly unpaid: number;
}

export interface ShiftPayment {
  readonly paymentMethodId: number;
  readonly amount: number;
  /** The ID of the card terminal that charged the payment. */
  readonly terminalId?: string;
}

/** The format of the barcodes that the merchant's scales print. */
export interface WeighedProducts {
  readonly unit: 'kg' | 'g' | 'lb' | 'o';
  readonly starter: string;
  readonly hasCheckDigit: boolean;
  readonly lastDigits: string;
  readonly decimalNumberDigits: number;
}

export interface PrintTemplate {
  readonly id: number;
  readonly name: string;
  /** 1 for a sale receipt, 2 for a kitchen ticket. */
  readonly typeId: 1 | 2;
  readonly versionNumber: number;
  readonly settings: Record<string, string | number | boolean>;
  readonly TemplateCategories: readonly { readonly categoryId: number }[];
}

/** What developers and tests can change in the back end's behaviour while it runs. */
export interface Switches {
  delayMs: number;
  /** How many of the next requests fail, and with which status. Status 0 closes the connection without an answer. */
  failures: { remaining: number; status: number };
  /** Maps the beginning of a path to the status with which the back end answers all requests to such paths. */
  forcedStatuses: Map<string, number>;
  /** How many of the next sales, returns, debt payments and register closings are stored but get no answer. */
  lostSaleAnswers: number;
  /** Refuses every n-th sale that a device uploads; `every: 0` refuses none. */
  refusedUploads: { every: number; count: number };
  gzip: boolean;
  /** The number of rows on each page when a device copies the products. */
  pageRows: number;
  tokenLifetimeSeconds: number;
  userPoolDown: boolean;
}

export function defaultSwitches(): Switches {
  return {
    delayMs: 0,
    failures: { remaining: 0, status: 503 },
    forcedStatuses: new Map(),
    lostSaleAnswers: 0,
    refusedUploads: { every: 0, count: 0 },
    gzip: true,
    pageRows: 200,
    tokenLifetimeSeconds: 12 * 60 * 60,
    userPoolDown: false,
  };
}
