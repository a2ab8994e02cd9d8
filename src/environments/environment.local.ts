/*
 * Keeps the app's requests on the server that delivered the page: the URLs below are built from
 * its origin or are paths on it. Monitoring and session recording are off, but `production` is
 * `true`, and the development environment copies this object to change only that.
 */
import type { Environment } from './environment.type';

/**
 * The origin has no slash at the end, so each path below begins with one. On port 8080,
 * `nearPayBaseUrl` ends in `:8080/terminals/`.
 */
const here = location.origin;

/**
 * The environment for running a production build on a developer's machine. The local back end serves both the app and
 * the API.
 */
export const environment: Environment = {
  production: true,
  enableDatadog: false,
  enableFullStory: false,
  enableIntercom: true,
  userPoolId: 'local_Demo00001',
  clientId: 'local-till',
  userPoolEndpoint: `${here}/cloud/user-pool`,
  launchDarklyClientSideId: 'local',
  firebaseConfig: {
    apiKey: 'local',
    authDomain: 'localhost',
    projectId: 'local',
    storageBucket: 'local',
    messagingSenderId: '000000000000',
    appId: 'local',
    measurementId: 'local',
  },
  hosts: [{ prefix: '/api', target: '/api' }],
  vostaneUrl: '/api/vostane',
  nearPayBaseUrl: `${here}/terminals/`,
  supportWebhookUrl: `${here}/cloud/webhook`,
  offline_intervals: { product: 3_600_000, customer: 3_600_000 },
  offline_config: { invoice_limit: { android: 250, others: 300 } },
  webPlatformUrl: `${here}/platform`,
  appStoreUrl: `${here}/platform/?store=apple`,
  playStoreUrl: `${here}/platform/?store=play`,
  monitoring: { applicationId: 'local', clientToken: 'local', site: 'localhost' },
  fullStoryOrgId: 'local',
};
