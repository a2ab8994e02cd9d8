import type { Catalogue } from './catalogue/catalogue';
import type { Announcements } from './cloud/events';
import type { StoredDocument } from './cloud/stored-document';
import type { CustomerBook } from './customers/customer-book';
import type { OnlineOrder } from './dashboard/online-order';
import type { RequestLog } from './http/request-log';
import type { ShopPrinters } from './printers/shop-printers';
import type { Quotation } from './quotations/quotation';
import type { InvoiceBook } from './sales/invoice-book';
import type { IdentityTokens } from './sign-in/identity-tokens';
import type { PriceSettings, Tax } from './sign-in/taxes';
import type { CardTerminal, Deal } from './terminals/card-terminal';

/**
 * The data that all routes share. When a test resets the demo data, `state` and `switches` get new objects. Therefore,
 * routes have to read these two fields again on each request.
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
  /** The keys are the `schemaName`s of the merchants. A user belongs to the merchant with the same `schemaName`. */
  readonly merchants: ReadonlyMap<string, Merchant>;
  /** The documents that the app reads through `/documents`, such as notifications. The keys are collection names. */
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
  /** The ID that the vendor of the card terminals gave the merchant. `undefined` until the merchant has terminals. */
  terminalMerchantId?: string;
  readonly terminals: CardTerminal[];
  /**
   * Maps the ID of a user to the ID of the card terminal on which this user charges cards. This is the terminal that
   * the user connected last.
   */
  readonly terminalOfUser: Map<number, string>;
  /**
   * The stages that the merchant has reached so far on the way to getting card terminals, oldest first. One example is
   * the stage "documents received".
   */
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
  readonly orders: OnlineOrder[];
  /** Monthly sales targets in SAR. Each key contains a branch and a month, and is built by `targetKey`. */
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

/** A member of the shop's staff. Only active members can be assigned to a sale as the salesman. */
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
  /**
   * Identifies the device on which this register is currently in use. A register can be used on only one device at a
   * time.
   */
  sellingSession?: { readonly token: string; readonly userId: number };
}

/** A shift begins when a cashier opens a register, and ends when the register is closed. */
export interface Shift {
  readonly id: number;
  readonly registerId: number;
  readonly userId: number;
  readonly openedAt: Date;
  closedAt?: Date;
  /**
   * The report that was printed when the register was closed. Sales that devices upload afterwards don't change this
   * report.
   */
  closingReport?: object;
  readonly openingAmount: number;
  readonly entries: ShiftEntry[];
}

/**
 * A sale, a return or another movement of money during a shift. All amounts are positive, even if money was paid out.
 */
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
  /** For a sale, the amount sold on credit. For a return, the amount by which the customer's debt was lowered. */
  readonly unpaid: number;
}

export interface ShiftPayment {
  readonly paymentMethodId: number;
  readonly amount: number;
  readonly terminalId?: string;
}

/** The format of the barcodes on the labels that the merchant's weighing scales print. */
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

/** The settings with which developers and tests change the back end's behaviour while it runs. */
export interface Switches {
  delayMs: number;
  /** How many of the next requests fail, and with which status. Status 0 closes the connection without a response. */
  failures: { remaining: number; status: number };
  /**
   * Maps the start of a path to an HTTP status. For example, "/api/taxes" with 503 makes all requests to "/api/taxes"
   * fail with status 503.
   */
  forcedStatuses: Map<string, number>;
  /**
   * The number of upcoming requests that the back end processes without sending a response. Only requests that store a
   * sale, a return or a debt payment, or that close a register, are counted. All other requests get a response as
   * usual.
   */
  lostSaleAnswers: number;
  /**
   * Makes the back end refuse some of the offline sales that devices upload. If `every` is 3, the back end refuses
   * every third sale. If `every` is 0, the back end accepts all sales.
   */
  refusedUploads: { every: number; count: number };
  gzip: boolean;
  /** The number of variants in each response when a device downloads the products. */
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
