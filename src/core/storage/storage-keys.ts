/**
 * The keys of the browser's local storage. A sign-out deletes all values except those of `language`, `FCMToken`,
 * `visitedOfflineInfo` and `displayPrinterHint`.
 */
export const LocalKey = {
  /** "en" or "ar". */
  language: 'language',
  /** The name that identifies the merchant in the back end, as JSON. */
  userSchema: 'userSchema',
  /** The list of the user's permissions, as JSON. */
  userPermissions: 'userPermissions',
  /** "true" if the app uses the back end's newer API for this user. */
  posReborn: 'posReborn',
  FCMToken: 'FCMToken',
  visitedOfflineInfo: 'visitedOfflineInfo',
  displayPrinterHint: 'displayPrinterHint',
  offlineMode: 'offlineMode',
  registerId: 'registerId',
  registerName: 'registerName',
  registerLayoutId: 'registerLayoutId',
  /** Whether the sell page shows tiles or a list, as a `LayoutType`. */
  layoutType: 'layoutType',
  locationId: 'locationId',
  locationName: 'locationName',
  /** The lines of the current cart, as JSON. */
  cartData: 'cartData',
  /** All data of the current cart except its lines, as JSON. */
  cartDetails: 'cartDetails',
  /**
   * The user, the register and the shift that the current cart belongs to, and the time of the cart's last change, as
   * JSON. After a crash, the time shows whether the database has a newer cart.
   */
  cartStamp: 'cartStamp',
  salesmanDetails: 'salesmanDetails',
  selectedCustomer: 'selectedCustomer',
  savedPrinters: 'saved-printers',
  connectedPrinter: 'connected-printer',
  selectedBluetooth: 'selectedBluetooth',
  connectedTerminal: 'nearpayConnectedTerminalData',
  requestTime: 'requestTime',
  invoiceDetails: 'InvoiceDetails',
  returnProduct: 'returnProduct',
  returnStatus: 'returnStatus',
  dashboardDetails: 'dashboardDetails',
  /** The URL of the merchant's logo for receipts. */
  logoUrl: 'logoUrl',
  /** The pictures for receipts as data URLs, in a JSON list. */
  receiptPictures: 'receiptPictures',
  /** Set by older versions of the app. This version only deletes the value. */
  openedRegister: 'openedRegister',
  /** A copy of the app's NGXS store, as JSON. At startup, the app restores the store from this copy. */
  state: '@@STATE',
} as const;

/** The keys of the encrypted storage. */
export const SecureKey = {
  /** The identity token of the last sign-in. */
  idToken: 'idToken',
  /** `LoginCredentials`, as JSON. */
  creds: 'creds',
  /** `MerchantRecord`, as JSON. */
  user: 'user',
  sellingSessionToken: 'sellingSessionToken',
  /** The session token of the card terminal. */
  JwtToken: 'JwtToken',
  bannerVelmoPayStatus: 'bannerVelmoPayStatus',
} as const;
