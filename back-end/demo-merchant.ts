/*
 * Builds the in-memory state from which the demo back end serves its data: one large merchant, the
 * small merchants and the configuration that the app loads remotely. `demoState` first creates the
 * merchants with empty invoice books, then puts them into the state, and only then fills their
 * books, because the demo sales look up users in that state. The merchants are held by reference,
 * so sales that are added later are visible through the state too. Tax rates, weighing rules and
 * the receipt comment are constants that the merchants share, whereas settings, catalogues and
 * books are created separately for each merchant.
 */
import packageJson from '../package.json' with { type: 'json' };
import { startOfDay } from './calendar';
import { categoryIds, demoCatalogue, smallCatalogue } from './catalogue/demo-catalogue';
import { demoDocuments } from './cloud/demo-notifications';
import { CustomerBook } from './customers/customer-book';
import { demoCustomer } from './customers/demo-customers';
import { targetKey } from './dashboard/summary';
import { demoOrders } from './demo-books/demo-orders';
import { openBooks, prepareBooks, prepareSmallBooks } from './demo-books/prepare-books';
import { pictureUrl } from './http/pictures';
import { writeDemoQuotations } from './quotations/demo-quotations';
import {
  demoRegisters,
  listLayoutId,
  paymentMethods,
  register,
  renamedCash,
  shiftsOf,
} from './registers/demo-registers';
import { InvoiceBook } from './sales/invoice-book';
import { demoStaff, demoUsers } from './sign-in/demo-users';
import type { Tax } from './sign-in/taxes';
import type { Merchant, PrintTemplate, State, StockLocation, WeighedProducts } from './state';
import type { DealStage } from './terminals/card-terminal';

/**
 * Creates the demo data with which the back end starts. All dates are relative to today, so the data never looks
 * outdated.
 */
export function demoState(address: string): State {
  const main = demoMerchant(address);
  const small = smallMerchants.map((small) => smallMerchant(address, small));
  const merchants = [main, ...small];
  // The state has to be complete before `openBooks` runs, because `DemoTill` finds the user who
  // opened a register in `state.users` and throws an error if there is none. The map is keyed by
  // `schemaName`, so a second merchant with the same name would replace the first.
  const state: State = {
    users: demoUsers(),
    merchants: new Map(merchants.map((merchant) => [merchant.schemaName, merchant])),
    documents: demoDocuments(),
    remoteConfiguration: remoteConfiguration(address),
    pushes: [],
  };
  // The catalogue created here is the stockroom, a second one besides `main.catalogue`. The demo
  // sales use up its stock, while the invoices and shifts go straight into `main`. The callback
  // doesn't run when the books of today are already cached, so nothing else may depend on its
  // effects.
  openBooks(main, () => prepareBooks(state, main, demoCatalogue(address, main.taxes, main.locations)));
  writeDemoQuotations(main);
  for (const merchant of small) {
    // The cast tells TypeScript that there is a first location. This holds because `smallMerchant`
    // creates exactly one, whose ID is `firstId`. The stockroom gets the same ID, so that it
    // matches the merchant's own catalogue.
    const [{ id }] = merchant.locations as [StockLocation];
    openBooks(merchant, () => prepareSmallBooks(state, merchant, smallCatalogue(merchant.taxes, id)));
  }
  return state;
}

/**
 * The small merchants have only this tax. It is also the tax that `prices.taxId` refers to for
 * every merchant here, so it must stay in each merchant's `taxes`.
 */
const vat: Tax = {
  id: 1,
  name: 'VAT',
  code: 'VAT',
  rate: 15,
  subtotal: 15,
  TaxLines: [{ id: 1, name: 'VAT', rate: 15, taxId: 1 }],
  coumpoundTaxLineId: null,
  CoumpoundTax: null,
};
const zeroRate: Tax = {
  id: 2,
  name: 'Zero rate',
  code: 'NONE',
  rate: 0,
  subtotal: 0,
  TaxLines: [{ id: 2, name: 'Zero rate', rate: 0, taxId: 2 }],
  coumpoundTaxLineId: null,
  CoumpoundTax: null,
};
/**
 * A tax with a second tax on top of it. The two tax lines add up to the `subtotal` of 15. The
 * surcharge of 2% applies to the price including these lines: 2% of 115 is 2.3, which gives the
 * `rate` of 17.3. When one of the rates changes, `subtotal` and `rate` must be changed by hand.
 */
const compound: Tax = {
  id: 3,
  name: 'Excise and levy',
  code: 'COMPOUND',
  rate: 17.3,
  subtotal: 15,
  TaxLines: [
    { id: 3, name: 'Municipal levy', rate: 5, taxId: 3 },
    { id: 4, name: 'Excise', rate: 10, taxId: 3 },
  ],
  coumpoundTaxLineId: 5,
  CoumpoundTax: { id: 5, name: 'Surcharge', rate: 2 },
};

const weighedProducts: WeighedProducts = {
  unit: 'kg',
  starter: '21',
  hasCheckDigit: true,
  lastDigits: 'Weight',
  decimalNumberDigits: 3,
};

function demoMerchant(address: string): Merchant {
  const timezone = 'Asia/Riyadh';
  // Both sales targets get their key from this one moment, so they belong to the same month even
  // if the month changes while the data is being created.
  const now = { start: new Date() };
  const taxes = [vat, zeroRate, compound];
  const locations = [
    location(1, 'Riyadh Main', ['7421', 'King Fahd Road', 'Al Olaya', 'Riyadh', '12212'], true),
    location(2, 'Olaya, Riyadh', ['3055', 'Olaya Street', 'Al Worood', 'Riyadh', '12251']),
    location(3, 'Jeddah', ['8120', 'Tahlia Street', 'Al Andalus', 'Jeddah', '23326']),
  ];
  // The shop's own catalogue. The demo orders are created from the same object that the merchant
  // keeps, so both refer to the same products.
  const catalogue = demoCatalogue(address, taxes, locations);
  // `demoRegisters()` supplies the registers and their shifts. The invoice book starts empty and
  // is filled by `openBooks`. In `terminalOfUser`, the values are the `tid` of a terminal, not its
  // `id`: user 1 has the terminal with ID 1, and user 2 the one with ID 3.
  return {
    schemaName: 'demo',
    company: {
      companyName: 'مؤسسة "الواحة" للتجارة',
      companyAddress: '7421 King Fahd Road, Al Olaya, Riyadh 12212',
      commercialRegisterNumber: '1010123456',
      vatNumber: '300000000000003',
      taxNumber: '300000000000003',
      timezone,
      logoUrl: pictureUrl(address, 'logo'),
    },
    terminalMerchantId: 'terminal-merchant-1',
    terminals: [
      { id: 1, tid: '10000001', merchantName: 'Al Waha', isConnected: false },
      { id: 2, tid: '10000002', isConnected: false },
      { id: 3, tid: '10000003', merchantName: 'Al Waha', isConnected: true },
    ],
    terminalOfUser: new Map([
      [1, '10000001'],
      [2, '10000003'],
    ]),
    deals: [],
    subscribedApps: ['new POS', 'expenses', 'promotion management', 'salla', 'zid'],
    locations,
    staff: demoStaff,
    paymentMethods: [...Object.values(paymentMethods), renamedCash],
    taxes,
    prices: { taxId: vat.id, sellTaxation: 'Inclusive', costTaxation: 'Inclusive' },
    settings: pointOfSaleSettings(),
    weighedProducts,
    templates: [
      saleReceipt(address),
      kitchenTicket(7, 'Kitchen: drinks', {}, [categoryIds.drinks]),
      kitchenTicket(8, 'Kitchen: everything', { forAllCategories: true }),
      kitchenTicket(9, 'Kitchen: the rest', { forUnCategorisedProducts: true }),
    ],
    devices: new Map(),
    ...demoRegisters(),
    catalogue,
    customers: new CustomerBook(260, demoCustomer),
    invoices: new InvoiceBook(),
    quotations: [],
    orders: demoOrders(catalogue, timezone),
    // This month's sales targets of two branches, in SAR. The first target is low, so that the dashboard shows a branch
    // that has already reached its target.
    targets: new Map([
      [targetKey(1, now, timezone), 4_000],
      [targetKey(2, now, timezone), 20_000],
    ]),
  };
}

interface SmallMerchant {
  /**
   * Must differ from the names of all other merchants, including "demo". Besides being the key in
   * the state, it is part of the IDs of prepared sales and of the key under which they are cached.
   */
  readonly schemaName: string;
  readonly companyName: string;
  readonly city: string;
  /**
   * Must be the ID of one of the demo users, because this user opens the register and makes the
   * prepared sales. The user's flags also decide whether these sales go through the older or the
   * newer API.
   */
  readonly ownerId: number;
  /**
   * The name shown in the staff list. It is not looked up from `ownerId`, so the two must be kept
   * in step by hand.
   */
  readonly owner: string;
  /**
   * The lowest ID of the merchant's locations and registers. Each merchant has its own range of IDs, so that tests
   * notice when the data of two merchants is mixed up.
   */
  readonly firstId: number;
  /**
   * The steps that the merchant's request for card terminals has completed, such as "documents received". The oldest
   * step comes first.
   */
  readonly deals: readonly DealStage[];
}

/**
 * A `firstId` needs three digits, because it is inserted into the company's registration numbers:
 * 101 gives the commercial register number 4010100000, which has ten digits like that of the main
 * merchant.
 */
const smallMerchants: readonly SmallMerchant[] = [
  {
    schemaName: 'north',
    companyName: 'North Trading',
    city: 'Tabuk',
    ownerId: 8,
    owner: 'Faisal',
    firstId: 101,
    deals: [],
  },
  {
    schemaName: 'south',
    companyName: 'South Trading',
    city: 'Abha',
    ownerId: 9,
    owner: 'Reem',
    firstId: 201,
    deals: ['documents requested', 'documents received'],
  },
];

/** Creates a shop whose prices don't include tax and which has no card terminals yet. */
function smallMerchant(address: string, small: SmallMerchant): Merchant {
  const { schemaName, companyName, city, firstId } = small;
  // Cash must come first if the prepared sales are to be paid in cash, because `prepareSmallBooks`
  // takes the first payment method of the register.
  const methods = [paymentMethods.cash, paymentMethods.mada];
  // `paymentMethods` comes after the spread, so it replaces the methods that `register` sets. The
  // register needs a user who opened it, otherwise `prepareSmallBooks` throws an error.
  const registers = [
    { ...register(firstId, 'Till', firstId, listLayoutId, small.ownerId), paymentMethods: methods },
  ];
  // The steps in `deals` are dated one day apart and end yesterday: with two steps, the first gets
  // day 0 - 2 = -2 and the second day 1 - 2 = -1. Customer codes start with `firstId`, so customer
  // 3 of "north" has the code 1013.
  return {
    schemaName,
    company: {
      companyName,
      companyAddress: `1 Market Street, ${city}`,
      commercialRegisterNumber: `40${firstId}00000`,
      vatNumber: `3${firstId}00000000003`,
      taxNumber: `3${firstId}00000000003`,
      timezone: 'Asia/Riyadh',
      logoUrl: pictureUrl(address, 'logo'),
    },
    terminals: [],
    terminalOfUser: new Map(),
    deals: small.deals.map((dealStage, index) => ({
      dealStage,
      at: startOfDay(index - small.deals.length, 'Asia/Riyadh'),
    })),
    subscribedApps: ['new POS'],
    locations: [location(firstId, city, ['1', 'Market Street', 'Centre', city, '40000'], true)],
    staff: [{ id: small.ownerId, name: small.owner, status: 'Active' }],
    paymentMethods: methods,
    taxes: [vat],
    prices: { taxId: vat.id, sellTaxation: 'Exclusive', costTaxation: 'Exclusive' },
    settings: pointOfSaleSettings(),
    weighedProducts,
    templates: [saleReceipt(address)],
    devices: new Map(),
    registers,
    shifts: shiftsOf(registers),
    catalogue: smallCatalogue([vat], firstId),
    customers: new CustomerBook(5, (id) => ({ id, code: `${firstId}${id}`, name: `${city} customer ${id}` })),
    invoices: new InvoiceBook(),
    quotations: [],
    orders: [],
    targets: new Map(),
  };
}

/**
 * Takes the parts of the address as a tuple in a fixed order. All of them are strings, so the
 * compiler doesn't notice when two are swapped. Each merchant here marks one location as the
 * default.
 */
function location(
  id: number,
  name: string,
  [buildingNo, streetName, districtName, city, zipCode]: [string, string, string, string, string],
  isDefault = false,
): StockLocation {
  const country = { countryKey: 'SA', country: 'Saudi Arabia' };
  return { id, name, isDefault, buildingNo, streetName, districtName, city, zipCode, ...country };
}

/**
 * Returns a new map on each call, so that changing a setting of one merchant leaves the others
 * alone. All values are strings, with "1" for on and "0" for off. `sellBeforeTemplates` also
 * copies these entries into receipts in the old format.
 */
function pointOfSaleSettings(): Map<string, string> {
  const receiptSwitches = [
    'companyLogo',
    'salesNote',
    'customerPhoneNumber',
    'customerLocation',
    'customerVATNumber',
    'skuBarcode',
    'tax',
    'taxPercentage',
    'discount',
    'promotion',
    'compositeChilds',
    'serialNumber',
    'batchNumberBatchQty',
    'packRateMainProduct',
    'weightUnit',
    'totalItems',
    'qrCode',
    'invoiceBarcode',
    'salesmanReceipt',
    'displaySellInvoiceNumberInReturnReceipt',
    'showComment',
  ];
  const off = [
    'hideNaDiscount',
    'hideNaDiscountFooter',
    'hideNaPromotionFooter',
    'showCommentImage',
    'thanksYouImg',
    'termsOfService',
  ];
  // The names in both lists get the prefix "pos.inv." here. If a name occurred twice, the later
  // entry would win, so `off` takes precedence over `receiptSwitches`. The type `[string, string]`
  // is needed because TypeScript would otherwise infer `string[]`, which `Map` doesn't accept as
  // an entry.
  return new Map([
    ['sell.on.quantity.lt.zero', '0'],
    ['sell.on.price.lt.cost', '0'],
    ['sell.on.b2b', '0'],
    ['sell.on.surepay', '1'],
    ['sell.on.date.of.supply', '1'],
    ['pos.on.quotation', '1'],
    ['pos.on.multiTemplateEnabled', '1'],
    ['pos.on.salesmanInvoice', '1'],
    ['pos.inv.printLayout', 'Thermal'],
    ['pos.inv.printLanguage', 'ar'],
    ['pos.inv.textSize', '13'],
    ['pos.inv.orderNumberEnabled', '1'],
    ['pos.inv.orderNumberStart', '1'],
    ['pos.inv.maxOrders', '100'],
    ['pos.inv.comment', receiptComment],
    ['pos.inv.commentImage', ''],
    ...receiptSwitches.map((name): [string, string] => [`pos.inv.${name}`, '1']),
    ...off.map((name): [string, string] => [`pos.inv.${name}`, '0']),
  ]);
}

/**
 * Thanks customers for their visit and says that exchanges are possible within seven days with the
 * invoice. The old settings and the receipt template both use this text.
 */
const receiptComment = 'شكراً لزيارتكم. الاستبدال خلال سبعة أيام مع الفاتورة';

/** Returns the default template for sale receipts. The app finds this template by its ID, so the ID must stay 3. */
function saleReceipt(address: string): PrintTemplate {
  const on = [
    'companyLogo',
    'address',
    'commercialNumber',
    'qrCode',
    'invoiceBarcode',
    'orderNumberEnabled',
    'dateOfSupply',
    'displaySellInvoiceNumberInReturnReceipt',
    'customerName',
    'customerPhoneNumber',
    'customerVATNumber',
    'customerLocation',
    'customerAdditionalIdentifier',
    'salesmanInvoice',
    'salesmanReceipt',
    'skuBarcode',
    'includePrice',
    'tax',
    'taxPercentage',
    'totalTaxExclusive',
    'totalTaxInclusive',
    'includeTotal',
    'discount',
    'promotion',
    'weightUnit',
    'packRateMainProduct',
    'compositeChilds',
    'serialNumber',
    'batchNumberBatchQty',
    'displaySectionC',
    'totalItems',
    'salesNote',
    'showComment',
    'showCommentImage',
    'thanksYouImg',
    'termsOfService',
  ];
  // `DemoTill` finds the settings for offline sales by `typeId` 1, so no other type of template
  // may use this number. The names in `on` are spread last and would override a setting of the
  // same name above them. Unlike in `pointOfSaleSettings`, the switches are real booleans and have
  // no prefix.
  return {
    id: 3,
    name: 'Sale receipt',
    typeId: 1,
    versionNumber: 2,
    settings: {
      printLayout: 'Thermal',
      printLanguage: 'ar',
      textSize: 13,
      orderNumberStart: 1,
      customerIdentifierType: 'customerCommercialNumber',
      lineItemTaxVisibilityType: 'AmountAndRate',
      comment: receiptComment,
      commentImage: pictureUrl(address, 'thank-you'),
      sellOnB2B: false,
      hideNaPromotionFooter: false,
      hideNaDiscountFooter: false,
      ...Object.fromEntries(on.map((name) => [name, true])),
    },
    TemplateCategories: [],
  };
}

/**
 * Creates a template for kitchen tickets. `takes` and `categoryIds` state which products it is
 * for, and a flag that isn't passed is missing from the settings rather than false. The parameter
 * `categoryIds` hides the import of the same name inside this function.
 */
function kitchenTicket(
  id: number,
  name: string,
  takes: { forAllCategories?: boolean; forUnCategorisedProducts?: boolean },
  categoryIds: readonly number[] = [],
): PrintTemplate {
  return {
    id,
    name,
    typeId: 2,
    versionNumber: 2,
    settings: {
      printLayout: 'Thermal',
      printLanguage: 'ar',
      textSize: 16,
      orderNumberEnabled: true,
      salesNote: true,
      ...takes,
    },
    TemplateCategories: categoryIds.map((categoryId) => ({ categoryId })),
  };
}

function remoteConfiguration(address: string): State['remoteConfiguration'] {
  // Turns a version such as 1.2.3 into the number 123. The version may contain only digits and
  // dots: with a suffix, `Number` would return `NaN`, which `JSON.stringify` writes as `null`.
  const versionCode = Number(packageJson.version.replaceAll('.', ''));
  // The fields that both popups share. The expiry date is the last day of next year, so the popups
  // are still current however late in the year the back end starts.
  const announcement = {
    isActive: true,
    platform: 'android ios',
    expireDate: `31-12-${new Date().getFullYear() + 1}`,
    intervalType: 'day',
    intervalCount: 1,
    buttonName: 'Read more',
    actionUrl: `${address}/platform/`,
  };
  // `updateDetails` and `marketingPopupMobile` are strings that contain JSON, so a reader has to
  // parse them separately from the object around them. `clientId` is the same ID that
  // `identityToken` sends when it signs a user in.
  return {
    userPoolId: 'local_Demo00001',
    clientId: 'local-till',
    updateDetails: JSON.stringify({
      versionCodeIos: versionCode,
      versionCodeAndroid: versionCode,
      isForceUpdate: 0,
      updatetitleMajor_en: 'Update needed',
      updateMsgMajor_en: 'This version no longer works with the back end. Please update.',
      updatetitleMinor_en: 'New version',
      updateMsgMinor_en: 'A new version of the till is ready.',
      updatetitleMajor_ar: 'التحديث مطلوب',
      updateMsgMajor_ar: 'هذا الإصدار لم يعد مدعوماً. يرجى التحديث.',
      updatetitleMinor_ar: 'إصدار جديد',
      updateMsgMinor_ar: 'يتوفر إصدار جديد من نقطة البيع.',
    }),
    marketingPopupMobile: JSON.stringify([
      {
        ...announcement,
        id: 'reports',
        popupType: 'simple',
        title: 'New reports',
        description: 'See your best products of the week on the dashboard.',
      },
      {
        ...announcement,
        id: 'ramadan',
        popupType: 'image',
        imageUrl: pictureUrl(address, 'ramadan'),
      },
    ]),
  };
}
