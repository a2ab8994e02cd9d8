/**
 * The keys of the browser's local storage. A sign-out deletes all values except those of `language`, `FCMToken`,
 * `visitedOfflineInfo` and `displayPrinterHint`.
 */
export const LocalKey = {
  /** "en" or "ar". */
  language: 'language',
  /** The name by which the back end identifies the merchant, as a JSON string (in quotation marks). */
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
   * The IDs of the current cart's user, register and shift, and the time of the cart's last change, as JSON. The cart
   * is stored twice, in the local storage and in a database. After a crash, the app uses this time to find out which
   * copy is newer.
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
  /** Copies of the pictures on receipts, such as the merchant's logo, as JSON. They are used if there is no network. */
  receiptPictures: 'receiptPictures',
  /** Set by older versions of the app. This version only deletes the value. */
  openedRegister: 'openedRegister',
  /** A copy of the app's NGXS store, as JSON. At startup, the app restores the store from this copy. */
  state: '@@STATE',
} as const;

/** The names under which the app stores encrypted values, such as tokens and passwords. */
export const SecureKey = {
  /** The token that identifies the signed-in user in requests to the back end. */
  idToken: 'idToken',
  /** The email and password from the sign-in form, as JSON. The app uses them to renew an expired sign-in. */
  creds: 'creds',
  /** Data about the signed-in user and the merchant, as JSON. */
  user: 'user',
  sellingSessionToken: 'sellingSessionToken',
  /** The token that lets the phone itself work as a card terminal. */
  JwtToken: 'JwtToken',
  bannerVelmoPayStatus: 'bannerVelmoPayStatus',
} as const;
