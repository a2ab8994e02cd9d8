import { environment } from '../../environments/environment';
import type { UserPoolSettings } from '../../platform/clouds/user-pool';

/**
 * Returns the settings of the server that checks the passwords. Don't keep the result, because the remote configuration
 * may change it.
 */
export function poolSettings(): UserPoolSettings {
  return {
    userPoolId: environment.userPoolId,
    clientId: environment.clientId,
    endpoint: environment.userPoolEndpoint,
  };
}
