import { environment } from '../environments/environment';

/*
 * Don't change any string in this file, not even to correct its spelling. The back end and the data on existing devices
 * contain the same strings, and the app compares them exactly.
 */

/** The apps and sales channels that a merchant can subscribe to. The values are the names that the back end uses. */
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

export const PrinterConnectionType = {
  BLUETOOTH: 'Bluetooth',
  ETHERNET: 'Ethernet',
  USB: 'USB',
} as const;
export type PrinterConnectionType = (typeof PrinterConnectionType)[keyof typeof PrinterConnectionType];

/** With `INCLUSIVE`, prices already include the tax. With `EXCLUSIVE`, the tax is added to them. */
export const TaxationType = {
  INCLUSIVE: 'Inclusive',
  EXCLUSIVE: 'Exclusive',
} as const;
export type TaxationType = (typeof TaxationType)[keyof typeof TaxationType];

/**
 * Whether the device has an internet connection.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
export const ConnectionStatus = {
  CONNECTED: 'Connected',
  DISCONNECTED: 'Disconnected',
} as const;
export type ConnectionStatus = (typeof ConnectionStatus)[keyof typeof ConnectionStatus];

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

/** How the units of a product are tracked: each unit by its own serial number, or in batches. */
export const TrackType = {
  SERIAL: 'serial',
  BATCH: 'batch',
} as const;
export type TrackType = (typeof TrackType)[keyof typeof TrackType];

export const VariantType = {
  Child: 'child',
  Package: 'package',
  Composite: 'composite',
} as const;
export type VariantType = (typeof VariantType)[keyof typeof VariantType];

/**
 * How a discount or promotion reduces the price: by an amount of money (`FIXED` and `AMOUNT` mean the same), by a
 * percentage, or to zero (`FreeProduct`).
 */
export const DiscountType = {
  FIXED: 'fixed',
  AMOUNT: 'amount',
  PERCENTAGE: 'percentage',
  FreeProduct: 'free_product',
} as const;
export type DiscountType = (typeof DiscountType)[keyof typeof DiscountType];

export const SellType = {
  Wholesale: 'Wholesale',
  Retail: 'Retail',
} as const;
export type SellType = (typeof SellType)[keyof typeof SellType];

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

/**
 * Keys in the configuration table of the local database. The app only uses `CUSTOMER_LAST_TIME` and `CATEGORY`, which
 * hold the times of the last update of the customers and the categories. The other keys are kept for other apps that
 * share this code.
 */
export const OfflineConfigKey = {
  PRODUCTS: 'products',
  PRODUCT_LAST_TIME: 'productLastTime',
  INVOICE_ID: 'invoiceId',
  OFFSELL: 'OFFSELL',
  CUSTOMER_LAST_TIME: 'customerLastTime',
  CATEGORY: 'categoryLastTime',
} as const;
export type OfflineConfigKey = (typeof OfflineConfigKey)[keyof typeof OfflineConfigKey];

export const InvoiceStatus = {
  ALL: 'ALL',
  VOID: 'Void',
  ACTIVE: 'Active',
  OPEN: 'Open',
  COMPLETED: 'Completed',
} as const;
export type InvoiceStatus = (typeof InvoiceStatus)[keyof typeof InvoiceStatus];

/** With `NOW`, the customer pays the full amount at once. With `LATER`, at least a part of the amount is paid later. */
export const PaymentOption = {
  NOW: 'PayNow',
  LATER: 'PayLater',
} as const;
export type PaymentOption = (typeof PaymentOption)[keyof typeof PaymentOption];

export const PaymentStatus = {
  PAID: 'Paid',
  NOT_PAID_DEBTOR: 'NotPaidDebtor',
  NOT_PAID_CREDITOR: 'NotPaidCreditor',
  PARTIALLY_PAID_DEBTOR: 'PartiallyPaidDebtor',
  PARTIALLY_PAID_CREDITOR: 'PartiallyPaidCreditor',
} as const;
export type PaymentStatus = (typeof PaymentStatus)[keyof typeof PaymentStatus];

/** @deprecated This app doesn't use it. Kept for other apps that share this code. */
export const InvoiceKind = {
  ALL: 'ALL',
  SELL: 'Sell',
  RETURN: 'Return',
  SALE_POS: 'Sell POS',
  RETURN_POS: 'Return POS',
} as const;
export type InvoiceKind = (typeof InvoiceKind)[keyof typeof InvoiceKind];

/** The permissions that the app checks. The values are the names that the back end uses. */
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

/**
 * Keys in the configuration table of the local database. Under each key, the device stores how far it has synced one
 * kind of data with the back end, so that the next sync loads only later changes.
 */
export const ApiConfigKey = {
  ProductApiConfig: 'ProductApiConfig',
  InventoryApiConfig: 'InventoryApiConfig',
  PromotionApiConfig: 'PromotionApiConfig',
  PromotionV2ApiConfig: 'PromotionV2ApiConfig',
} as const;
export type ApiConfigKey = (typeof ApiConfigKey)[keyof typeof ApiConfigKey];

export const PrintLayoutType = {
  THERMAL: 'Thermal',
  A4: 'A4',
} as const;
export type PrintLayoutType = (typeof PrintLayoutType)[keyof typeof PrintLayoutType];

/** Whether a discount on a quotation comes from the cashier or from a promotion. */
export const DiscountKind = {
  DISCOUNT: 'discount',
  PROMOTION: 'promotion',
} as const;
export type DiscountKind = (typeof DiscountKind)[keyof typeof DiscountKind];

/**
 * Keys in the configuration table of the local database, for numbering offline invoices, payments and orders.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
export const NumberConfigKey = {
  InvoiceNumber: 'InvoiceNumber',
  PaymentNumber: 'PaymentNumber',
  OrderNumberStart: 'OrderNumberStart',
  CurrentOrderNumber: 'CurrentOrderNumber',
} as const;
export type NumberConfigKey = (typeof NumberConfigKey)[keyof typeof NumberConfigKey];

/**
 * Keys in the configuration table of the local database. Under `START`, the device stores the first order number for
 * offline sales. Under `CURR`, it stores the last order number that each register has used.
 */
export const OrderNumberKey = {
  START: 'orderNumberStart',
  CURR: 'orderNumberCurrent',
} as const;
export type OrderNumberKey = (typeof OrderNumberKey)[keyof typeof OrderNumberKey];

export const FeatureFlagKey = {
  PromotionRevamp: 'promotion-revamp-enabled',
  VelmopayOnboard: 'velmopay-onboarding',
  PosReborn: 'pos-reborn-mobile',
} as const;
export type FeatureFlagKey = (typeof FeatureFlagKey)[keyof typeof FeatureFlagKey];

/** The names of the POS settings. Most settings have the value "1" (on) or "0" (off). */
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
  /** The paper for receipts: "Thermal" for the paper roll of a receipt printer, or "A4". */
  InvPrintLayout: 'pos.inv.printLayout',
  InvTextSize: 'pos.inv.textSize',
  InvPrintLanguage: 'pos.inv.printLanguage',
  /** Whether the shop may sell more of a product than it has in stock. */
  SellOnQuantityLtZero: 'sell.on.quantity.lt.zero',
  /** If this setting is "0", the shop must not sell products below their cost. */
  SellOnPriceLtCost: 'sell.on.price.lt.cost',
  InvCommentImage: 'pos.inv.commentImage',
  InvShowCommentImage: 'pos.inv.showCommentImage',
  SellOnDateOfSupply: 'sell.on.date.of.supply',
  InvSellInvoiceNumber: 'pos.inv.displaySellInvoiceNumberInReturnReceipt',
  InvTaxPercentage: 'pos.inv.taxPercentage',
  InvCustomerVatNumber: 'pos.inv.customerVATNumber',
  SellOnB2B: 'sell.on.b2b',
  /** Whether the shop uses SurePay payment devices, which have a built-in card terminal. */
  SurePay: 'sell.on.surepay',
  /** The first order number that the back end gives to sales that are made while the register is online. */
  InvOrderNumberStart: 'pos.inv.orderNumberStart',
  /**
   * How many order numbers are reserved for sales that are made while the device is connected to the back end. After
   * the last one, the back end starts again with the first. Sales made offline get numbers above this range.
   */
  InvMaxOrders: 'pos.inv.maxOrders',
  MultiTemplate: 'pos.on.multiTemplateEnabled',
  SalesmanInvoice: 'pos.on.salesmanInvoice',
  SalesmanReceipt: 'pos.inv.salesmanReceipt',
  InvOrderNumberEnabled: 'pos.inv.orderNumberEnabled',
  Quotation: 'pos.on.quotation',
} as const;
export type PosSettingKey = (typeof PosSettingKey)[keyof typeof PosSettingKey];

export const ErrorMessages = {
  /** The sign-in service returns this message if the user's account is disabled. */
  disabledUser: 'User is disabled.',
} as const;

export const SETTING_VALUE_ON = '1';
export const SETTING_VALUE_OFF = '0';

export const InvoiceNumberConfig = {
  /**
   * Three hours, in milliseconds. At this interval, the app loads the latest invoice and payment numbers from the back
   * end. Offline sales continue from these numbers.
   */
  LAST_INVOICE_INTERVAL: 10_800_000,
  INVOICE_INCREMENTAL_NUMBER: 'invoiceIncrementalNumber',
  PAYMENT_INCREMENTAL_NUMBER: 'paymentIncrementalNumber',
} as const;

export const OFFLINE_INVOICE_LIMIT = environment.offline_config.invoice_limit;

/** The maximum number of offline sales in one upload request to the older of the back end's two sales APIs. */
export const OFFLINE_SYNC_BATCH_SIZE = 20;

/**
 * The largest number of product variants for which an offline search also finds text in the middle of a word. Such a
 * search has to load all variants into memory. If the device stores more variants, the search finds only the beginnings
 * of words.
 */
export const OFFLINE_SEARCH_THRESHOLD = 1000;

export const SOFTPOS_METHOD_NAME = 'Velmo Pay';

export const DATE_FORMAT = 'yyyy-MM-dd';
export const DATE_FORMAT_COMPACT = 'yyyyMMdd';
export const DATE_FORMAT_DISPLAY = 'dd-MM-yyyy';

/**
 * The app recognises a device with a built-in SurePay card terminal by its model. To support another device, add its
 * model here.
 */
export const SurepayDeviceModels = [{ model: 'Saturn1000F2' }] as const;

/**
 * The kinds of products and their labels. `values` lists the product types that belong to each kind.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
export const ProductTypeOptions = {
  Simple: { label: 'Simple Product', name: 'simple', values: ['simple'] },
  Variable: { label: 'Product with variants', name: 'variable', values: ['variable'] },
  Composite: { label: 'Composite product', name: 'composite', values: ['composite'] },
  Digital: { label: 'Digital product', name: 'digital', values: ['ecard', 'eproduct'] },
} as const;

/**
 * Maps old names of receipt settings to their current names. Old invoices store their settings under long names, such
 * as "pos.inv.tax". Usually, the app only has to remove "pos.inv." to get the current name, "tax". This table contains
 * the exceptions.
 */
export const PosSettingV1Name = {
  [PosSettingKey.SellOnB2B]: 'sellOnB2B',
  [PosSettingKey.SellOnDateOfSupply]: 'dateOfSupply',
  [PosSettingKey.SalesmanInvoice]: 'salesmanInvoice',
} as const;

/** The options for the monitoring service, to which the app reports its errors, loading times and requests. */
export const MonitoringConfig = {
  ...environment.monitoring,
  service: 'velmo-pos',
  version: '2.5.1',
  sampleRate: 100,
  trackInteractions: true,
  trackResources: true,
} as const;
