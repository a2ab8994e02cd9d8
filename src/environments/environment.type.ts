/** Tells the app where to send requests: `target` replaces the `prefix` at the beginning of a request's path. */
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
  /**
   * Whether the app runs in production mode. In this mode, it loads remote configuration when it starts, and uses the
   * production system for card terminals.
   */
  readonly production: boolean;
  /** Whether the app reports its errors, loading times and requests to a monitoring service after the user signs in. */
  readonly enableDatadog: boolean;
  /**
   * Whether to record what users do in the app. If this is `false`, the recorder runs in its development mode and
   * records nothing.
   */
  readonly enableFullStory: boolean;
  /** Whether users can open the support chat. */
  readonly enableIntercom: boolean;
  /**
   * The ID of the user pool: the list of user accounts in the cloud service that checks the passwords. Remote
   * configuration may replace this ID when the app starts.
   */
  userPoolId: string;
  /**
   * The ID that identifies this app to the cloud service that checks the passwords. Remote configuration may replace
   * this ID when the app starts.
   */
  clientId: string;
  /**
   * The URL of the cloud service that checks the passwords. If this is `undefined`, the app uses the service's default
   * URL for the region in `userPoolId`.
   */
  readonly userPoolEndpoint?: string;
  readonly launchDarklyClientSideId: string;
  readonly firebaseConfig: CloudProjectConfig;
  readonly hosts: readonly HostMapping[];
  /** The back end has an older and a newer API. This is the base URL of the newer one, without a slash at the end. */
  readonly vostaneUrl: string;
  /** The base URL of the API for card terminals, with a slash at the end. */
  readonly nearPayBaseUrl: string;
  /**
   * The webhook URL to which the app reports problems with card terminals. The reports appear in the support team's
   * chat.
   */
  readonly supportWebhookUrl: string;
  /** The time between two syncs with the back end, in milliseconds. Products and customers are synced separately. */
  readonly offline_intervals: { readonly product: number; readonly customer: number };
  /** How many offline sales a device can store before it has to send them to the back end. */
  readonly offline_config: { readonly invoice_limit: { readonly android: number; readonly others: number } };
  /** The URL of the website on which users register, reset their password and manage their account. */
  readonly webPlatformUrl: string;
  /**
   * The URL of the app in Apple's App Store. It begins with the store's own URL scheme, so that it opens the store
   * instead of the browser.
   */
  readonly appStoreUrl: string;
  readonly playStoreUrl: string;
  /** The account at the monitoring service to which the app reports its errors, loading times and requests. */
  readonly monitoring: {
    readonly applicationId: string;
    readonly clientToken: string;
    readonly site: string;
  };
  /**
   * The ID of the organisation's account for session recordings. Never switch on the recording of network requests in
   * this account. The URLs of the requests can contain signatures that give access to files, and names that cashiers
   * have searched for.
   */
  readonly fullStoryOrgId: string;
}
