import type { Environment } from './environment.type';

/**
 * The environment for production. Fill in the IDs and URLs before you build the app for a shop. None of them is secret:
 * every device receives them with the app.
 */
export const environment: Environment = {
  production: true,
  enableDatadog: true,
  enableFullStory: true,
  enableIntercom: true,
  // Replace this with the ID of your user pool: its cloud region, an underscore, and 9 letters or digits.
  userPoolId: 'me-south-1_000000000',
  // Replace this with the client ID that your user pool has created for the app: 26 lower-case letters or digits.
  clientId: '00000000000000000000000000',
  // Replace this with the client-side ID of your feature flag project: 24 hexadecimal digits.
  launchDarklyClientSideId: '000000000000000000000000',
  // The cloud project for remote configuration, analytics, push notifications and the document store.
  firebaseConfig: {
    apiKey: '',
    authDomain: '',
    projectId: '',
    storageBucket: '',
    messagingSenderId: '',
    appId: '',
    measurementId: '',
  },
  // If the path of a request begins with `prefix`, the app sends the request to the back end at `target`.
  hosts: [{ prefix: '/api', target: 'https://back-end.example/api' }],
  vostaneUrl: '/api/vostane',
  nearPayBaseUrl: 'https://terminals.example/',
  supportWebhookUrl: 'https://chat.example/webhook',
  offline_intervals: { product: 3_600_000, customer: 3_600_000 },
  offline_config: { invoice_limit: { android: 250, others: 300 } },
  webPlatformUrl: 'https://platform.example',
  appStoreUrl: 'itms-apps://apps.apple.com/app/id0000000000',
  playStoreUrl: 'https://play.google.com/store/apps/details?id=example.till',
  monitoring: { applicationId: '', clientToken: '', site: '' },
  fullStoryOrgId: '',
};
