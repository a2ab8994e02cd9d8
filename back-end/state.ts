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

/** Everything a family of paths works with. `state` and `switches` are replaced as a whole by a reset. */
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
  /** By schema name. */
  readonly merchants: ReadonlyMap<string, Merchant>;
  /** By collection. */
  readonly documents: Map<string, StoredDocument[]>;
  readonly remoteConfiguration: Record<RemoteConfigurationKey, string>;
  readonly pushes: PushMessage[];
}

export type RemoteConfigurationKey = 'userPoolId' | 'clientId' | 'updateDetails' | 'marketingPopupMobile';

export interface PushMessage {
  readonly n: number;
  readonly data: Readonly<Record<string, unknown>>;
}

/** Someone who can sign in. */
export interface User {
  readonly id: number;
  readonly email: string;
  readonly name: string;
  readonly password: string;
  readonly schemaName: string;
  readonly disabled: boolean;
  readonly permissions: readonly string[];
  /** Largest discount in percent; missing means no limit. */
  readonly maxDiscount?: number;
  readonly flags: Record<string, boolean>;
}

/** A shop company with all its data: nothing in here is ever shown to another one. */
export interface Merchant {
  readonly schemaName: string;
  readonly company: Company;
  /** Missing until the merchant has card terminals. */
  terminalMerchantId?: string;
  readonly terminals: CardTerminal[];
  /** The terminal for which each user last got a token, by user id: it takes that user's cards. */
  readonly terminalOfUser: Map<number, string>;
  /** On the way to the payment product, oldest first. */
  readonly deals: Deal[];
  readonly subscribedApps: readonly string[];
  readonly locations: readonly StockLocation[];
  readonly staff: readonly StaffMember[];
  readonly paymentMethods: readonly PaymentMethod[];
  readonly taxes: readonly Tax[];
  readonly prices: PriceSettings;
  /** Point-of-sale settings by name; the values are texts, "1" is on. */
  readonly settings: Map<string, string>;
  readonly weighedGoods: WeighedGoods;
  readonly templates: readonly PrintTemplate[];
  /** Devices that get pushes, by push token. */
  readonly devices: Map<string, { userId: number; language: string }>;
  readonly registers: readonly Register[];
  readonly shifts: Shift[];
  readonly catalogue: Catalogue;
  readonly customers: CustomerBook;
  readonly invoices: InvoiceBook;
  readonly quotations: Quotation[];
  /** Of the connected online shops. */
  readonly orders: OnlineOrder[];
  /** Sales targets by branch and month. */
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

/** A person of the shop; only active ones are offered as salesmen. */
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
  /** In the order in which the till shows them. */
  readonly paymentMethods: readonly PaymentMethod[];
  status: 'Opened' | 'Closed' | 'Inactive';
  openedByUserId: number | null;
  shiftId: number | null;
  /** The one device that may sell here. */
  sellingSession?: { readonly token: string; readonly userId: number };
}

/** One register from its opening to its closing, with all the money that passed through it. */
export interface Shift {
  readonly id: number;
  readonly registerId: number;
  readonly userId: number;
  readonly openedAt: Date;
  closedAt?: Date;
  /** As it was printed, whatever arrives later. */
  closingReport?: object;
  readonly openingAmount: number;
  readonly entries: ShiftEntry[];
}

/** All amounts are positive; `payments` is what was taken or, for returns, paid back. */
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
  /** Sold on credit, or taken off the customer's debt by a return. */
  readonly unpaid: number;
}

export interface ShiftPayment {
  readonly paymentMethodId: number;
  readonly amount: number;
  /** The card terminal that took it. */
  readonly terminalId?: string;
}

/** How the barcodes printed by the scale are built. */
export interface WeighedGoods {
  readonly unit: 'kg' | 'g' | 'lb' | 'o';
  readonly starter: string;
  readonly hasCheckDigit: boolean;
  readonly lastDigits: string;
  readonly decimalNumberDigits: number;
}

export interface PrintTemplate {
  readonly id: number;
  readonly name: string;
  /** 1 is a sale receipt, 2 a kitchen ticket. */
  readonly typeId: 1 | 2;
  readonly versionNumber: number;
  readonly settings: Record<string, string | number | boolean>;
  readonly TemplateCategories: readonly { readonly categoryId: number }[];
}

/** What a developer or a journey can switch while the back end runs. */
export interface Switches {
  delayMs: number;
  /** How many more requests fail, and how: status 0 cuts the connection. */
  failures: { remaining: number; status: number };
  /** Paths (by prefix) that answer with a status of their own. */
  forcedStatuses: Map<string, number>;
  /** How many more sales are stored without the till hearing of it. */
  lostSaleAnswers: number;
  /** Every n-th sale that a device uploads is refused; 0 refuses none. */
  refusedUploads: { every: number; count: number };
  gzip: boolean;
  /** Rows on one page of the device's product copy. */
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
