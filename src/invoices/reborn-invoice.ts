import type { CartComposite, CartPack } from '../calc/pos-core/cart/cart-types';
import type { TaxMethodConstant } from '../calc/pos-core/enums/cart-enums';
import type { PromotionTypeConstant } from '../calc/pos-core/enums/offline-pos-enums';
import type { PaymentMethodType, TaxationType, TrackType, VariantType } from '../core/app-constants';
import type { TemplateSettings } from '../core/settings/print-template';
import type { Customer } from '../offline/customers/customer';

/*
 * The types in this file describe sales and returns as the back end's newer API sends them. Quantities, totals and
 * payments are positive, even for returns. Amounts can be numbers or strings.
 */

type Decimal = number | string;

export interface SaleWithReturns {
  readonly sellInvoice: RebornInvoice;
  readonly returnInvoices: readonly RebornInvoice[];
}

/** Whether the sale has the format of the back end's newer API. The older API sends sales in another format. */
export function isNewer(sale: object): sale is SaleWithReturns {
  return 'sellInvoice' in sale;
}

export interface RebornInvoice {
  readonly id: number;
  readonly invoiceNumber: number | string;
  readonly type: string;
  readonly createdAt: string;
  readonly supplyDate?: string | null;
  readonly notes?: string | null;
  readonly userId: number;
  readonly registerId: number;
  readonly sourceId: number;
  readonly customFieldsData: readonly unknown[];
  readonly total: Decimal;
  /** Whether the merchant's prices include tax. */
  readonly sellTaxStatus: TaxationType;
  readonly saleType: string;
  /** The discount on the whole sale as a fraction: 0.1 means 10 %. */
  readonly generalDiscountRate: Decimal;
  readonly customer?: Customer | null;
  readonly meta: { readonly userName?: string };
  readonly invoicePayments: readonly NewerPayment[];
  readonly invoiceSnapshots: readonly {
    readonly snapshot: { readonly templateSetting?: TemplateSettings };
  }[];
  readonly promotionGroups: readonly NewerPromotionGroup[];
  /**
   * The lines of the invoice, in the same order as in the cart. `promotionGroups` refers to the lines by their index in
   * this array.
   */
  readonly invoiceVariants: readonly RebornInvoiceVariant[];
}

export interface NewerPayment {
  /** "Credit" marks a payment. "Debit" marks the amount that the customer didn't pay at the time of the sale. */
  readonly type: 'Credit' | 'Debit';
  readonly amount: Decimal;
  /**
   * On a return, "DebitCard" has nothing to do with a card: it marks the part of the refund that reduced the customer's
   * debt.
   */
  readonly paymentMethodType: PaymentMethodType;
  readonly paymentMethodName: string;
}

/**
 * Products that were sold together in one promotion, such as "buy two, get one free". `xLineItemQuantities` contains
 * the units at the normal price, and `yLineItemQuantities` the cheaper or free units.
 */
export interface NewerPromotionGroup {
  readonly id: number | string;
  readonly promotionId: number | string;
  readonly xLineItemQuantities: readonly NewerGroupUnits[];
  readonly yLineItemQuantities: readonly NewerGroupUnits[];
}

export interface NewerGroupUnits {
  readonly lineItemId: number | string;
  readonly quantity: number;
  readonly variantId?: number;
  readonly price?: Decimal;
}

export interface RebornInvoiceVariant {
  readonly id: number;
  readonly invoiceId: number;
  readonly variantId: number;
  readonly sku: string;
  readonly name: string;
  readonly type: VariantType;
  readonly quantity: Decimal;
  readonly promotionQuantity: Decimal;
  readonly serialNumber: number;
  readonly manageStockLevel: boolean;
  /** The price of one unit without tax, before discounts. */
  readonly sellPrice: Decimal;
  readonly originalPrice: Decimal;
  readonly cost: Decimal;
  readonly unitExtrasTotal: Decimal;
  readonly subtotal: Decimal;
  /** The total of the whole line with tax and extras, after all discounts. */
  readonly total: Decimal;
  readonly tax: Decimal;
  readonly taxConfig: {
    readonly id?: number;
    readonly name?: string;
    readonly code?: string;
    readonly rate: Decimal;
    readonly unitAmount: Decimal;
    readonly taxLines: readonly {
      readonly id: number;
      readonly name: string;
      readonly rate: Decimal;
      readonly taxId: number;
      readonly type: TaxMethodConstant;
    }[];
  };
  readonly discounts: readonly {
    readonly type: 'Product' | 'Promotion' | 'Invoice';
    readonly name: string;
    readonly amountType: 'Fixed' | 'Percentage';
    readonly rate: Decimal;
    readonly unitAmount: Decimal;
    readonly total: Decimal;
    readonly meta?: { readonly promotion?: { readonly type: PromotionTypeConstant } };
  }[];
  readonly meta: {
    readonly productId: number;
    readonly type: VariantType;
    readonly unit: string;
    readonly trackType?: TrackType | null;
    readonly trackDetails: readonly {
      readonly id: number;
      readonly trackNo: string;
      readonly quantity: number;
      readonly availableQuantity: number;
    }[];
    /**
     * The extras that belong to one unit of the product, such as cheese on a burger. The `total` of an extra includes
     * tax.
     */
    readonly extras: readonly {
      readonly name: string;
      readonly quantity: number;
      readonly total: Decimal;
      readonly priceTaxExclusive: { readonly base: Decimal };
    }[];
    readonly packs: readonly CartPack[];
    readonly composites: readonly CartComposite[];
    readonly eCards: readonly { readonly id: number; readonly code: string }[];
  };
}
