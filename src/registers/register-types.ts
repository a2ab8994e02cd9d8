import type { PaymentMethodType } from '../core/app-constants';
import type { LayoutType, RegisterStatus } from '../core/app-enums';
import type { StockLocation } from '../core/settings/setting-service';
import type { Product, ProductVariant } from '../products/variant-types';

/**
 * The ID of something that the back end stores, such as a register. Numbers and strings are both allowed, because the
 * app only inserts the ID into URLs.
 */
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
  /** The register's payment methods, in the order in which the payment page shows them. */
  readonly PaymentMethodToRegisters?: readonly { readonly PaymentMethod: RegisterPaymentMethod }[];
}

export interface LocationWithRegisters {
  readonly id: number;
  readonly name: string;
  readonly registers: readonly Register[];
}

export interface RegisterLayout {
  readonly type: LayoutType;
  readonly hasSearchBox: boolean;
  readonly LayoutCategories: readonly LayoutCategory[];
}

/** A category on the sell page. Special categories, such as the favourites, have an `id`, but no `categoryId`. */
export interface LayoutCategory {
  readonly id: number;
  readonly name: string;
  /** The sell page sorts its bar of categories by this number. */
  readonly seq: number;
  readonly categoryId?: number | null;
  /** The `categoryId` of the parent category, not its `id`. Only subcategories have a parent. */
  readonly parentCategoryId?: number | null;
  readonly LayoutProducts: readonly { readonly productId: number }[];
}

/**
 * The back end's answer with some of the products of a category. The app loads the other products with further
 * requests.
 */
export interface LayoutCategoryProducts {
  readonly rows: readonly {
    readonly Product: Product;
    readonly LayoutProductVariants: readonly { readonly ProductVariant: ProductVariant }[];
  }[];
}

/** A request to use a register on this device. `token` identifies the device. */
export interface SellingSessionBooking {
  readonly registerId: number;
  readonly token: string;
  /** Whether to take the register from another device that is using it. */
  readonly forceBooking: boolean;
  readonly userId?: number;
}

/** The content of a text field for an amount. `null` means that the cashier has cleared the field. */
export type EnteredAmount = number | string | null;

/** The amount that the cashier counted for one payment method when closing the register. */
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

/** A number in the report about a shift. The app prints it exactly as the back end sends it. */
type Figure = number | string;

interface CountedFigure {
  readonly quantity: Figure;
  readonly amount: Figure;
}

/** The report about a shift, from the opening of the register to its closing. */
export interface RegisterReport {
  readonly companyName?: string;
  readonly location?: { readonly name: string };
  readonly register?: { readonly name: string; readonly openedAt?: string; readonly closedAt?: string };
  readonly user?: { readonly name: string };
  /** The total sales without tax. `totalReturns` doesn't include tax either. */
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
  /**
   * The amounts that each card terminal received. The report lists these amounts below the payment method with the ID
   * `paymentMethodId`.
   */
  readonly nearpayPayments?: {
    readonly paymentMethodId: number;
    readonly terminals?: Readonly<Record<string, Figure>>;
  };
}
