import type { PaymentMethodType } from '../core/app-constants';
import type { LayoutType, RegisterStatus } from '../core/app-enums';
import type { StockLocation } from '../core/settings/setting-service';
import type { Product, ProductVariant } from '../products/variant-types';

/** Of a record of the back end, as it stands in an address. */
export type Id = number | string;

export interface RegisterPaymentMethod {
  readonly id: number;
  readonly name: string;
  readonly type: PaymentMethodType;
}

export interface Register {
  readonly id: number;
  readonly name: string;
  readonly status: RegisterStatus;
  readonly openedByUserId?: number | null;
  readonly layoutId: number;
  readonly stockLocationId: number;
  readonly stockLocationName?: string;
  readonly shiftId?: number | null;
  readonly StockLocation?: StockLocation;
  /** in the order in which they are offered */
  readonly PaymentMethodToRegisters?: readonly { readonly PaymentMethod: RegisterPaymentMethod }[];
}

export interface LocationWithRegisters {
  readonly id: number;
  readonly name: string;
  readonly registers: readonly Register[];
}

/** How a register's sell screen is laid out. */
export interface RegisterLayout {
  readonly type: LayoutType;
  readonly hasSearchBox: boolean;
  readonly LayoutCategories: readonly LayoutCategory[];
}

/** A tile of the grid sell screen. */
export interface LayoutCategory {
  readonly id: number;
  readonly name: string;
  /** tiles stand in this order */
  readonly seq: number;
  readonly categoryId?: number | null;
  /** set on the tile of a sub-category */
  readonly parentCategoryId?: number | null;
  readonly LayoutProducts: readonly { readonly productId: number }[];
}

/** A page of the products on a tile. */
export interface LayoutCategoryProducts {
  readonly rows: readonly {
    readonly Product: Product;
    readonly LayoutProductVariants: readonly { readonly ProductVariant: ProductVariant }[];
  }[];
}

/** Asks for the right to sell on a register. `token` stands for this device. */
export interface SellingSessionBooking {
  readonly registerId: number;
  readonly token: string;
  /** takes the register from whichever device has it */
  readonly forceBooking: boolean;
  readonly userId?: number;
}

/** An amount as the cashier left it: counted, typed, or cleared. */
export type EnteredAmount = number | string | null;

/** What was in the till for one payment method when the register closed. */
export interface RegisterClosingLog {
  readonly PaymentMethod: RegisterPaymentMethod;
  readonly paymentMethodName: string;
  readonly paymentMethodId: number;
  readonly amount: EnteredAmount;
}

export interface RegisterCloseRequest {
  readonly userId: number;
  readonly closingLogs: readonly RegisterClosingLog[];
}

/** A figure of the report, printed as the back end writes it. */
type Figure = number | string;

interface CountedFigure {
  readonly quantity: Figure;
  readonly amount: Figure;
}

/** The sum of a shift. */
export interface RegisterReport {
  readonly companyName?: string;
  readonly location?: { readonly name: string };
  readonly register?: { readonly name: string; readonly openedAt?: string; readonly closedAt?: string };
  readonly user?: { readonly name: string };
  /** without tax, as the returns */
  readonly totalSales?: CountedFigure;
  readonly totalReturns?: CountedFigure;
  readonly totalDiscounts?: CountedFigure;
  readonly totalTax?: Figure;
  readonly numberOfTransactions?: Figure;
  readonly openingBalance?: Figure;
  readonly adds?: Figure;
  readonly withdraws?: Figure;
  readonly postPayments?: Figure;
  readonly paymentMethods?: readonly {
    readonly id: number;
    readonly name: string;
    readonly expected?: Figure;
    readonly counted?: Figure;
  }[];
  /** amounts by card terminal, listed under one of the payment methods */
  readonly nearpayPayments?: {
    readonly paymentMethodId: number;
    readonly terminals?: Readonly<Record<string, Figure>>;
  };
}
