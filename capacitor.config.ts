import type { CapacitorConfig } from '@capacitor/cli';

/**
 * The configuration for the Android and iOS apps, which show this app in a web view. `npx cap add android` creates the
 * Android project. `npx cap sync` copies a production build into it.
 */
const config: CapacitorConfig = {
  appId: 'example.till',
  appName: 'Velmo POS',
  webDir: 'dist/production',
};

export default config;
