import type { Environment } from './environment.type';

/**
 * The production deployment. Fill in the ids and addresses before building an app for the stores;
 * none of them is a secret, all of them reach every device.
 */
export const environment: Environment = {
  production: true,
  enableDatadog: true,
  enableFullStory: true,
  enableIntercom: true,
  // Region code, an underscore and 9 letters and digits.
  userPoolId: 'me-south-1_000000000',
  // 26 lower-case letters and digits.
  clientId: '00000000000000000000000000',
  // 24 hexadecimal digits.
  launchDarklyClientSideId: '000000000000000000000000',
  // The cloud project of remote configuration, analytics, push and the document store.
  firebaseConfig: {
    apiKey: '',
    authDomain: '',
    projectId: '',
    storageBucket: '',
    messagingSenderId: '',
    appId: '',
    measurementId: '',
  },
  // The back end's base address.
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
