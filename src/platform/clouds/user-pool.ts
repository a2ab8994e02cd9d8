/* eslint-disable @typescript-eslint/no-deprecated --
   This SDK is deprecated and only gets bug fixes, but its successor is a framework many times larger. */

export interface UserPoolSettings {
  readonly userPoolId: string;
  readonly clientId: string;
  /** The URL of the identity service. Missing if the service's SDK should use its default URL. */
  readonly endpoint?: string;
}

/** The user who last signed in on this device. */
export interface PoolUser {
  readonly username: string;
  /** Removes the user's name and tokens from this device. */
  signOut(): void;
}

/**
 * This error means that the identity service has refused the sign-in: the password is wrong, the account is disabled,
 * or the user has to change the password first. Any other error, such as a lost connection, says nothing about the
 * password or the account.
 */
export class SignInRefusedError extends Error {
  override readonly name = 'SignInRefusedError';
}

/** The identity service, where users sign in with their e-mail address and password. */
export abstract class UserPool {
  /** Signs a user in and returns the ID token. Rejects with a `SignInRefusedError` if the password is wrong. */
  abstract signIn(settings: UserPoolSettings, username: string, password: string): Promise<string>;
  abstract rememberedUser(settings: UserPoolSettings): Promise<PoolUser | null>;
}

/**
 * Signs users in with the SDK of the identity service. By default, the SDK would store the tokens unencrypted in local
 * storage. This class keeps the tokens in memory, and stores only the name of the last user.
 */
export class CognitoUserPool extends UserPool {
  private readonly storage = new PoolStorage();

  async signIn(settings: UserPoolSettings, username: string, password: string): Promise<string> {
    const sdk = await loadSdk();
    const pool = new sdk.CognitoUserPool({
      UserPoolId: settings.userPoolId,
      ClientId: settings.clientId,
      endpoint: settings.endpoint,
      Storage: this.storage,
    });
    const user = new sdk.CognitoUser({ Username: username, Pool: pool, Storage: this.storage });
    user.setAuthenticationFlowType('USER_PASSWORD_AUTH');
    const details = new sdk.AuthenticationDetails({ Username: username, Password: password });
    return new Promise((resolve, reject) =>
      user.authenticateUser(details, {
        onSuccess: (session) => resolve(session.getIdToken().getJwtToken()),
        onFailure: (error: Error & { code?: string }) =>
          reject(refusals.includes(error.code) ? new SignInRefusedError(error.message) : error),
        newPasswordRequired: () =>
          reject(new SignInRefusedError('The password has to be changed on the web platform first.')),
      }),
    );
  }

  rememberedUser({ clientId }: UserPoolSettings): Promise<PoolUser | null> {
    const username = this.storage.getItem(`CognitoIdentityServiceProvider.${clientId}.${lastUserKey}`);
    return Promise.resolve(username === null ? null : { username, signOut: () => this.storage.clear() });
  }
}

const refusals: readonly unknown[] = [
  'NotAuthorizedException',
  'UserNotFoundException',
  'UserNotConfirmedException',
  'PasswordResetRequiredException',
];

/**
 * The end of the key under which the identity service's SDK stores the name of the last user. `PoolStorage` saves only
 * this key in local storage. It keeps everything else in memory, so that no sign-in tokens are left on the device.
 */
const lastUserKey = 'LastAuthUser';

class PoolStorage {
  private readonly secrets = new Map<string, string>();

  setItem(key: string, value: string): void {
    if (!key.endsWith(lastUserKey)) {
      this.secrets.set(key, value);
      return;
    }
    try {
      localStorage.setItem(key, value);
    } catch (error) {
      // If the user's name can't be stored, only log the error. If this method threw it, the SDK would report the
      // sign-in as failed.
      console.error('The name of the signed-in user could not be stored.', error);
    }
  }

  getItem(key: string): string | null {
    return key.endsWith(lastUserKey) ? localStorage.getItem(key) : (this.secrets.get(key) ?? null);
  }

  removeItem(key: string): void {
    if (key.endsWith(lastUserKey)) localStorage.removeItem(key);
    else this.secrets.delete(key);
  }

  clear(): void {
    this.secrets.clear();
    for (const key of Object.keys(localStorage)) if (key.endsWith(lastUserKey)) localStorage.removeItem(key);
  }
}

/** Loads the SDK of the identity service. The SDK expects a global object with the name `global`, as in Node.js. */
async function loadSdk(): Promise<typeof import('amazon-cognito-identity-js')> {
  Object.assign(globalThis, { global: globalThis });
  return import('amazon-cognito-identity-js');
}
