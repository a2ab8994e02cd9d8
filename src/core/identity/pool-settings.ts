import { environment } from '../../environments/environment';
import type { UserPoolSettings } from '../../platform/clouds/user-pool';

/**
 * Returns the current settings of the user pool (the server that checks the passwords). Call this each time instead of
 * keeping the result, because the remote configuration may change the settings at startup.
 */
export function poolSettings(): UserPoolSettings {
  return {
    userPoolId: environment.userPoolId,
    clientId: environment.clientId,
    endpoint: environment.userPoolEndpoint,
  };
}
