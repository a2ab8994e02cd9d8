/* eslint-disable @typescript-eslint/no-deprecated --
   the client only gets fixes now; its successor is a framework many times its size */

export interface UserPoolSettings {
  readonly userPoolId: string;
  readonly clientId: string;
  /** Where the pool answers, when it isn't the vendor's own address. */
  readonly endpoint?: string;
}

/** The user that the device remembers as signed in. */
export interface PoolUser {
  readonly username: string;
  /** Forgets the user's tokens on this device. */
  signOut(): void;
}

/**
 * The pool said no: a wrong password, an account that was switched off, or a password that has to be changed
 * first. Every other failure is no answer.
 */
export class SignInRefusedError extends Error {
  override readonly name = 'SignInRefusedError';
}

/** Identity service with e-mail and password. */
export abstract class UserPool {
  /** Settles with the identity token's text; rejects with the pool's own `message`. */
  abstract signIn(settings: UserPoolSettings, username: string, password: string): Promise<string>;
  abstract rememberedUser(settings: UserPoolSettings): Promise<PoolUser | null>;
}

/**
 * The vendor's client. Tokens stay in this page's memory; local storage keeps only who signed in last.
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

/** The name under which the vendor's client keeps who signed in last. */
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
      // The client would take it for a failed sign-in.
      console.error('The device won’t remember who signed in last.', error);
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

/** The vendor's client expects the name that Node.js gives to the global object. */
async function loadSdk(): Promise<typeof import('amazon-cognito-identity-js')> {
  Object.assign(globalThis, { global: globalThis });
  return import('amazon-cognito-identity-js');
}
