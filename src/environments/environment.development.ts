import { environment as local } from './environment.local';
import type { Environment } from './environment.type';

/** The environment of `npm run dev`. Because `production` is `false`, the app loads no remote configuration. */
export const environment: Environment = { ...local, production: false };
