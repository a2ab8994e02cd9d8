import { environment } from '../environments/environment';

/*
 * The app's vocabulary. The values travel to and from the back end, both key-value stores, the
 * local database and the receipts, and are compared exactly, misspelt or not.
 */

/** Names of the merchant's subscribed apps and sales channels as the back end lists them. */
export const AppName = {
  INTERNAL_POS: 'new POS',
  EXPENSE_MANAGEMENT: 'expenses',
  PROMOTION_MANAGEMENT: 'promotion management',
  SALLA: 'salla',
  WOO_COMMERCE: 'woocommerce',
  ZID: 'zid',
  ACCOUNTING: 'accounting',
} as const;
export type AppName = (typeof AppName)[keyof typeof AppName];

/** `connectionType` of saved printers. */
export const PrinterConnectionType = {
  BLUETOOTH: 'Bluetooth',
  ETHERNET: 'Ethernet',
  USB: 'USB',
} as const;
export type PrinterConnectionType = (typeof PrinterConnectionType)[keyof typeof PrinterConnectionType];

/** Whether selling or cost prices include tax (`PriceConfiguration`). */
export const TaxationType = {
  INCLUSIVE: 'Inclusive',
  EXCLUSIVE: 'Exclusive',
} as const;
export type TaxationType = (typeof TaxationType)[keyof typeof TaxationType];

/** Network state shown by the login page. */
export const ConnectionStatus = {
  CONNECTED: 'Connected',
  DISCONNECTED: 'Disconnected',
} as const;
export type ConnectionStatus = (typeof ConnectionStatus)[keyof typeof ConnectionStatus];

/** `type` of a register's payment method. */
export const PaymentMethodType = {
  CASH: 'Cash',
  CARD: 'Card',
  CREDIT: 'CreditCard',
  POST: 'Post',
  DEBIT: 'DebitCard',
  SOFTPOS: 'SoftPos',
  OTHER: 'Other',
} as const;
export type PaymentMethodType = (typeof PaymentMethodType)[keyof typeof PaymentMethodType];

/** `trackType` of a variant and of a line's serial and batch entries. */
export const TrackType = {
  SERIAL: 'serial',
  BATCH: 'batch',
} as const;
export type TrackType = (typeof TrackType)[keyof typeof TrackType];

/** `type` of a product variant. */
export const VariantType = {
  Child: 'child',
  Package: 'package',
  Composite: 'composite',
} as const;
export type VariantType = (typeof VariantType)[keyof typeof VariantType];

/** `discountType` of line discounts, the general discount and promotions. */
export const DiscountType = {
  FIXED: 'fixed',
  AMOUNT: 'amount',
  PERCENTAGE: 'percentage',
  FreeProduct: 'free_product',
} as const;
export type DiscountType = (typeof DiscountType)[keyof typeof DiscountType];

/** Price list the cart sells at. */
export const SellType = {
  Wholesale: 'Wholesale',
  Retail: 'Retail',
} as const;
export type SellType = (typeof SellType)[keyof typeof SellType];

/** Back-end invoice and payment types (`type` of a `LegacyPosInvoice`, invoice-list filters, payment records). */
export const InvoiceType = {
  PAY_CREDIT: 'PayCredit',
  RECEIVE_DEBIT: 'ReceiveDebit',
  CUSTOMER_RECEIVE_DEBIT: 'CustomerReceiveDebit',
  PURCHASE_ORDER: 'PurchaseOrder',
  RETURN_STOCK: 'ReturnStock',
  STOCK_COUNT: 'StockCount',
  REMOVE_STOCK: 'RemoveStock',
  TRANSFER_STOCK: 'TransferStock',
  PAY_RETURN_STOCK: 'PayReturnStock',
  PAY_PURCHASE_ORDER: 'PayPurchaseOrder',
  POS_SALE: 'POSSale',
  POS_RETURN: 'POSReturn',
  ORDER_SALE: 'SaleOrder',
  POS_PURCHASE_ORDER: 'POSPurchaseOrder',
  POS_RETURN_STOCK: 'POSReturnStock',
} as const;
export type InvoiceType = (typeof InvoiceType)[keyof typeof InvoiceType];

/** Keys of the local database's configuration table. */
export const OfflineConfigKey = {
  PRODUCTS: 'products',
  PRODUCT_LAST_TIME: 'productLastTime',
  INVOICE_ID: 'invoiceId',
  OFFSELL: 'OFFSELL',
  CUSTOMER_LAST_TIME: 'customerLastTime',
  CATEGORY: 'categoryLastTime',
} as const;
export type OfflineConfigKey = (typeof OfflineConfigKey)[keyof typeof OfflineConfigKey];

/** Invoice status; offline sales are stored "Completed". */
export const InvoiceStatus = {
  ALL: 'ALL',
  VOID: 'Void',
  ACTIVE: 'Active',
  OPEN: 'Open',
  COMPLETED: 'Completed',
} as const;
export type InvoiceStatus = (typeof InvoiceStatus)[keyof typeof InvoiceStatus];

/** Whether an offline sale left an amount to pay later. */
export const PaymentOption = {
  NOW: 'PayNow',
  LATER: 'PayLater',
} as const;
export type PaymentOption = (typeof PaymentOption)[keyof typeof PaymentOption];

/** Payment state of an invoice. */
export const PaymentStatus = {
  PAID: 'Paid',
  NOT_PAID_DEBTOR: 'NotPaidDebtor',
  NOT_PAID_CREDITOR: 'NotPaidCreditor',
  PARTIALLY_PAID_DEBTOR: 'PartiallyPaidDebtor',
  PARTIALLY_PAID_CREDITOR: 'PartiallyPaidCreditor',
} as const;
export type PaymentStatus = (typeof PaymentStatus)[keyof typeof PaymentStatus];

/** Kind of an invoice-list row and of the last-number lookup. */
export const InvoiceKind = {
  ALL: 'ALL',
  SELL: 'Sell',
  RETURN: 'Return',
  SALE_POS: 'Sell POS',
  RETURN_POS: 'Return POS',
} as const;
export type InvoiceKind = (typeof InvoiceKind)[keyof typeof InvoiceKind];

/** Permission event paths tested with `checkPermission`. */
export const PermissionKey = {
  OPEN_POS: 'pos.sales_screen.open',
  SELL: 'pos.sales_screen.sell',
  SELL_AT_WHOLESALE: 'pos.sell_at_wholesale.read',
  EDIT_PRICE_AND_DISCOUNT: 'pos.sales_screen.edit_price_/_discount',
  DELETE_LINE: 'pos.sales_screen.product_delete',
  PRODUCT_DETAILS: 'pos.product_details.product_details',
  CREATE_PRODUCT: 'product.detail.create',
  POST_PAYMENT: 'pos.payment.post_payment',
  RETURN: 'pos.sales_screen.return',
  CLOSE_REGISTER: 'pos.sales_screen.self_close_opened',
  DASHBOARD_SEARCH: 'dashboard.search',
  DASHBOARD_REVENUE: 'dashboard.revenue',
  DASHBOARD_GROSS_PROFIT: 'dashboard.gross_profit',
  DASHBOARD_TRANSACTION: 'dashboard.transaction',
  DASHBOARD_INVENTORY_VALUE: 'dashboard.inventory_value',
  DASHBOARD_AVERAGE_SALES: 'dashboard.average_sales',
  DASHBOARD_TOTAL_SALES: 'dashboard.total_sales',
  DASHBOARD_AVERAGE_ITEMS_PER_SALE: 'dashboard.average_items_per_sale',
  DASHBOARD_TOP_5_PRODUCTS: 'dashboard.top_5_products',
  DASHBOARD_AMOUNT_COLLECTED: 'dashboard.amount_collected',
  DASHBOARD_EXPENSE: 'dashboard.expense',
  DASHBOARD_NET_INCOME: 'dashboard.net_income',
  SALES_TARGET: 'new_dashboard.sales_target',
  SALES_TRANSACTION: 'new_dashboard.sales_transaction',
  NET_INCOME: 'new_dashboard.net_income',
  SALES_BY_DAY: 'new_dashboard.sales_by_day',
  SALES_BY_PRODUCT: 'new_dashboard.sales_by_product',
  SALES_BY_CATEGORY: 'new_dashboard.sales_by_category',
  SALES_BY_BRANCH: 'new_dashboard.sales_by_branch',
  SALES_BY_SALESMAN: 'new_dashboard.sales_by_salesman',
  LATEST_SALES: 'new_dashboard.latest_orders_and_sales',
  REGISTER_CHART: 'new_dashboard.register_chart',
  PRODUCT_MANAGEMENT_READ: 'product_management.read',
  SETTING_READ: 'setting.read',
  ERROR_LIST_READ: 'error_list.read',
} as const;
export type PermissionKey = (typeof PermissionKey)[keyof typeof PermissionKey];

/** Configuration-table keys holding sync cursors. */
export const ApiConfigKey = {
  ProductApiConfig: 'ProductApiConfig',
  InventoryApiConfig: 'InventoryApiConfig',
  PromotionApiConfig: 'PromotionApiConfig',
  PromotionV2ApiConfig: 'PromotionV2ApiConfig',
} as const;
export type ApiConfigKey = (typeof ApiConfigKey)[keyof typeof ApiConfigKey];

/** Value of the setting "pos.inv.printLayout" and of a template's `printLayout`. */
export const PrintLayoutType = {
  THERMAL: 'Thermal',
  A4: 'A4',
} as const;
export type PrintLayoutType = (typeof PrintLayoutType)[keyof typeof PrintLayoutType];

/** Kind of an entry in a line's discount list. */
export const DiscountKind = {
  DISCOUNT: 'discount',
  PROMOTION: 'promotion',
} as const;
export type DiscountKind = (typeof DiscountKind)[keyof typeof DiscountKind];

/** Configuration-table keys of the offline counters. */
export const NumberConfigKey = {
  InvoiceNumber: 'InvoiceNumber',
  PaymentNumber: 'PaymentNumber',
  OrderNumberStart: 'OrderNumberStart',
  CurrentOrderNumber: 'CurrentOrderNumber',
} as const;
export type NumberConfigKey = (typeof NumberConfigKey)[keyof typeof NumberConfigKey];

/** Configuration-table keys of offline order numbers. */
export const OrderNumberKey = {
  START: 'orderNumberStart',
  CURR: 'orderNumberCurrent',
} as const;
export type OrderNumberKey = (typeof OrderNumberKey)[keyof typeof OrderNumberKey];

/** Feature-flag keys. */
export const FeatureFlagKey = {
  PromotionRevamp: 'promotion-revamp-enabled',
  VelmopayOnboard: 'velmopay-onboarding',
  PosReborn: 'pos-reborn-mobile',
} as const;
export type FeatureFlagKey = (typeof FeatureFlagKey)[keyof typeof FeatureFlagKey];

/** Names of the POS settings. Values are "1" (on) or "0" (off) unless said otherwise. */
export const PosSettingKey = {
  InvCompanyLogo: 'pos.inv.companyLogo',
  InvSalesNote: 'pos.inv.salesNote',
  InvCustomerPhoneNumber: 'pos.inv.customerPhoneNumber',
  InvCustomerLocation: 'pos.inv.customerLocation',
  InvSkuBarcode: 'pos.inv.skuBarcode',
  InvTax: 'pos.inv.tax',
  InvDiscount: 'pos.inv.discount',
  InvPromotion: 'pos.inv.promotion',
  InvHideNaDiscount: 'pos.inv.hideNaDiscount',
  InvCompositeChilds: 'pos.inv.compositeChilds',
  InvSerialNumber: 'pos.inv.serialNumber',
  InvBatchNumberBatchQty: 'pos.inv.batchNumberBatchQty',
  InvPackRateMainProduct: 'pos.inv.packRateMainProduct',
  InvWeightUnit: 'pos.inv.weightUnit',
  InvDisplayTotalItems: 'pos.inv.totalItems',
  InvQRcode: 'pos.inv.qrCode',
  thanksYouImg: 'pos.inv.thanksYouImg',
  termsOfService: 'pos.inv.termsOfService',
  InvHideNaDiscountFooter: 'pos.inv.hideNaDiscountFooter',
  InvHideNaPromotionFooter: 'pos.inv.hideNaPromotionFooter',
  InvInvoiceBarcode: 'pos.inv.invoiceBarcode',
  InvShowComment: 'pos.inv.showComment',
  InvComment: 'pos.inv.comment',
  /** A `PrintLayoutType`. */
  InvPrintLayout: 'pos.inv.printLayout',
  InvTextSize: 'pos.inv.textSize',
  InvPrintLanguage: 'pos.inv.printLanguage',
  /** Selling below zero stock is allowed. */
  SellOnQuantityLtZero: 'sell.on.quantity.lt.zero',
  /** "0" forbids a selling price below cost. */
  SellOnPriceLtCost: 'sell.on.price.lt.cost',
  InvCommentImage: 'pos.inv.commentImage',
  InvShowCommentImage: 'pos.inv.showCommentImage',
  SellOnDateOfSupply: 'sell.on.date.of.supply',
  InvSellInvoiceNumber: 'pos.inv.displaySellInvoiceNumberInReturnReceipt',
  InvTaxPercentage: 'pos.inv.taxPercentage',
  InvCustomerVatNumber: 'pos.inv.customerVATNumber',
  SellOnB2B: 'sell.on.b2b',
  /** Payments on the payment device's own terminal. */
  SurePay: 'sell.on.surepay',
  /** A number as text. */
  InvOrderNumberStart: 'pos.inv.orderNumberStart',
  /** How many order numbers the online range holds, as text; offline numbers begin behind it. */
  InvMaxOrders: 'pos.inv.maxOrders',
  MultiTemplate: 'pos.on.multiTemplateEnabled',
  SalesmanInvoice: 'pos.on.salesmanInvoice',
  SalesmanReceipt: 'pos.inv.salesmanReceipt',
  InvOrderNumberEnabled: 'pos.inv.orderNumberEnabled',
  Quotation: 'pos.on.quotation',
} as const;
export type PosSettingKey = (typeof PosSettingKey)[keyof typeof PosSettingKey];

export const ErrorMessages = {
  /** The user pool's text for an account that was switched off. */
  disabledUser: 'User is disabled.',
} as const;

export const SETTING_VALUE_ON = '1';
export const SETTING_VALUE_OFF = '0';

export const InvoiceNumberConfig = {
  /** Milliseconds between refreshes of the last invoice and payment numbers: three hours. */
  LAST_INVOICE_INTERVAL: 10_800_000,
  INVOICE_INCREMENTAL_NUMBER: 'invoiceIncrementalNumber',
  PAYMENT_INCREMENTAL_NUMBER: 'paymentIncrementalNumber',
} as const;

export const OFFLINE_INVOICE_LIMIT = environment.offline_config.invoice_limit;

/** Sales in one upload of the older back end's offline queue. */
export const OFFLINE_SYNC_BATCH_SIZE = 20;

/** Up to this many local variants an offline search looks inside words, above it at their beginning. */
export const OFFLINE_SEARCH_THRESHOLD = 1000;

export const SOFTPOS_METHOD_NAME = 'Velmo Pay';

export const DATE_FORMAT = 'yyyy-MM-dd';
export const DATE_FORMAT_COMPACT = 'yyyyMMdd';
/** of every day on a screen */
export const DATE_FORMAT_DISPLAY = 'dd-MM-yyyy';

/** Payment devices with a built-in card terminal. */
export const SurepayDeviceModels = [{ model: 'Saturn1000F2' }] as const;

/** Kinds of product with their labels and the product types that each covers. */
export const ProductTypeOptions = {
  Simple: { label: 'Simple Product', name: 'simple', values: ['simple'] },
  Variable: { label: 'Product with variants', name: 'variable', values: ['variable'] },
  Composite: { label: 'Composite product', name: 'composite', values: ['composite'] },
  Digital: { label: 'Digital product', name: 'digital', values: ['ecard', 'eproduct'] },
} as const;

/** Field names under which a version 1 print template lists these settings. */
export const PosSettingV1Name = {
  [PosSettingKey.SellOnB2B]: 'sellOnB2B',
  [PosSettingKey.SellOnDateOfSupply]: 'dateOfSupply',
  [PosSettingKey.SalesmanInvoice]: 'salesmanInvoice',
} as const;

/** How browser monitoring starts. */
export const MonitoringConfig = {
  ...environment.monitoring,
  service: 'velmo-pos',
  version: '2.5.1',
  sampleRate: 100,
  trackInteractions: true,
  trackResources: true,
} as const;
