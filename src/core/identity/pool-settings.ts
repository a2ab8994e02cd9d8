import { environment } from '../../environments/environment';
import type { UserPoolSettings } from '../../platform/clouds/user-pool';

/** Read at every use: remote configuration may replace the pool at start. */
export function poolSettings(): UserPoolSettings {
  return {
    userPoolId: environment.userPoolId,
    clientId: environment.clientId,
    endpoint: environment.userPoolEndpoint,
  };
}
