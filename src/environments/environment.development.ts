import { environment as local } from './environment.local';
import type { Environment } from './environment.type';

/** The environment of `npm run dev`. The app doesn't load remote configuration when it starts. */
export const environment: Environment = { ...local, production: false };
