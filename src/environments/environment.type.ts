/** Sends each request whose path begins with `prefix` to the base URL `target`. */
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

/** All settings that can differ between two deployments of the app. */
export interface Environment {
  /** Whether to load remote configuration at the start, and to use the production system of the card terminals. */
  readonly production: boolean;
  /** Whether to send monitoring data from the browser after the sign-in. */
  readonly enableDatadog: boolean;
  /** Whether to record sessions. If this is `false`, the recorder runs in its development mode and records nothing. */
  readonly enableFullStory: boolean;
  /** Whether users can open the support chat. */
  readonly enableIntercom: boolean;
  /** The ID of the user pool for the sign-in. Remote configuration may replace it at the start. */
  userPoolId: string;
  /** The ID of this app in the user pool. Remote configuration may replace it at the start. */
  clientId: string;
  /** The URL of the user pool, if it isn't the vendor's own. */
  readonly userPoolEndpoint?: string;
  readonly launchDarklyClientSideId: string;
  readonly firebaseConfig: CloudProjectConfig;
  readonly hosts: readonly HostMapping[];
  /** The base URL of the newer API family, without a slash at the end. */
  readonly vostaneUrl: string;
  /** The base URL of the API for card terminals, with a slash at the end. */
  readonly nearPayBaseUrl: string;
  /** The webhook of the support team's chat. The app reports problems with card terminals there. */
  readonly supportWebhookUrl: string;
  /** The time between two offline syncs, in milliseconds. */
  readonly offline_intervals: { readonly product: number; readonly customer: number };
  /** How many offline sales a device can store before it has to send them to the back end. */
  readonly offline_config: { readonly invoice_limit: { readonly android: number; readonly others: number } };
  /** The URL of the merchant's web platform, where users register, reset their password and manage their account. */
  readonly webPlatformUrl: string;
  /** The URL of the app in Apple's App Store. It begins with the store's own URL scheme. */
  readonly appStoreUrl: string;
  /** The URL of the app in Google Play. */
  readonly playStoreUrl: string;
  /** The IDs of the account for browser monitoring. */
  readonly monitoring: {
    readonly applicationId: string;
    readonly clientToken: string;
    readonly site: string;
  };
  /**
   * The ID of the organisation in the session recorder. Don't let the recorder capture network requests, because their
   * URLs contain signatures and the search texts of cashiers.
   */
  readonly fullStoryOrgId: string;
}
