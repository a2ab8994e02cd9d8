/** Keys of the local store. Sign-out keeps `language`, `FCMToken` and the hints that were given. */
export const LocalKey = {
  /** "en" or "ar" */
  language: 'language',
  /** JSON text of the merchant's tenant name */
  userSchema: 'userSchema',
  /** JSON list of {eventPath} */
  userPermissions: 'userPermissions',
  /** "true" when the newer back end sells */
  posReborn: 'posReborn',
  FCMToken: 'FCMToken',
  visitedOfflineInfo: 'visitedOfflineInfo',
  displayPrinterHint: 'displayPrinterHint',
  offlineMode: 'offlineMode',
  registerId: 'registerId',
  registerName: 'registerName',
  registerLayoutId: 'registerLayoutId',
  /** a `LayoutType` */
  layoutType: 'layoutType',
  locationId: 'locationId',
  locationName: 'locationName',
  /** JSON list of the current cart's lines */
  cartData: 'cartData',
  /** JSON of what that cart has besides its lines */
  cartDetails: 'cartDetails',
  /** JSON of whose cart it is, and when it changed last */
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
  /** the merchant's, for receipts */
  logoUrl: 'logoUrl',
  /** JSON list of the pictures on receipts, as data */
  receiptPictures: 'receiptPictures',
  /** Nothing writes it any more; removed with the register. */
  openedRegister: 'openedRegister',
  /** JSON of the whole state store */
  state: '@@STATE',
} as const;

/** Keys of the encrypted store. */
export const SecureKey = {
  /** the identity token of the last sign-in */
  idToken: 'idToken',
  /** JSON `LoginCredentials` */
  creds: 'creds',
  /** JSON `MerchantRecord` */
  user: 'user',
  sellingSessionToken: 'sellingSessionToken',
  /** session token of the card terminal */
  JwtToken: 'JwtToken',
  bannerVelmoPayStatus: 'bannerVelmoPayStatus',
} as const;
