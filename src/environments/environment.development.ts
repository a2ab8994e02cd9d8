import { environment as local } from './environment.local';
import type { Environment } from './environment.type';

/** For `npm run dev`: starts without asking for remote configuration. */
export const environment: Environment = { ...local, production: false };
