import type { CapacitorConfig } from '@capacitor/cli';

/** For the Android and iOS shells: `npx cap add android`, then `npx cap sync` after each production build. */
const config: CapacitorConfig = {
  appId: 'example.till',
  appName: 'Velmo POS',
  webDir: 'dist/production',
};

export default config;
