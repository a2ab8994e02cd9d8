/** Sends every request whose path begins with `prefix` to `target`, a base address. */
export interface HostMapping {
  readonly prefix: string;
  readonly target: string;
}

export interface CloudProjectConfig {
  readonly apiKey: string;
  readonly authDomain: string;
  readonly projectId: string;
  readonly storageBucket: string;
  readonly messagingSenderId: string;
  readonly appId: string;
  readonly measurementId: string;
}

/** Everything that differs from one deployment of the app to the next. */
export interface Environment {
  /** Fetch remote configuration at start and use the card terminals' production system. */
  readonly production: boolean;
  /** Browser monitoring from sign-in on. */
  readonly enableDatadog: boolean;
  /** Session recording; when off, the recorder runs in its development mode and records nothing. */
  readonly enableFullStory: boolean;
  /** Support chat. */
  readonly enableIntercom: boolean;
  /** User pool for sign-in. Remote configuration may replace it at start. */
  userPoolId: string;
  /** The app's client id in that pool. Remote configuration may replace it at start. */
  clientId: string;
  /** Address of the user pool, where it isn't the vendor's own. */
  readonly userPoolEndpoint?: string;
  readonly launchDarklyClientSideId: string;
  readonly firebaseConfig: CloudProjectConfig;
  readonly hosts: readonly HostMapping[];
  /** Base address of the newer back end, without a trailing "/". */
  readonly vostaneUrl: string;
  /** Base address of the card-terminal vendor's API, ending with "/". */
  readonly nearPayBaseUrl: string;
  /** Incoming webhook of the support team's chat, told about failed card-terminal steps. */
  readonly supportWebhookUrl: string;
  /** Milliseconds between offline syncs. */
  readonly offline_intervals: { readonly product: number; readonly customer: number };
  /** How many offline sales a device may hold before it has to upload them. */
  readonly offline_config: { readonly invoice_limit: { readonly android: number; readonly others: number } };
  /** The merchant's web platform: sign-up, password reset, account pages. */
  readonly webPlatformUrl: string;
  /** The app's page in the Apple App Store, in the store's own address scheme. */
  readonly appStoreUrl: string;
  /** The app's page in Google Play. */
  readonly playStoreUrl: string;
  /** Ids of the browser-monitoring account. */
  readonly monitoring: {
    readonly applicationId: string;
    readonly clientToken: string;
    readonly site: string;
  };
  /**
   * Organisation id of the session recorder. Leave the capture of network requests off in its settings: their
   * addresses hold signatures and what cashiers search for.
   */
  readonly fullStoryOrgId: string;
}
