import { demoPassword } from './sign-in/demo-users';

/* These functions call the local back end for tests and benchmarks. They work in Node.js and in a browser. */

/** Signs a demo user in and returns the ID token that API requests need. */
export async function identityToken(address: string, email: string): Promise<string> {
  const answer = await fetch(`${address}/cloud/user-pool`, {
    method: 'POST',
    headers: { 'X-Amz-Target': 'AWSCognitoIdentityProviderService.InitiateAuth' },
    body: JSON.stringify({
      AuthFlow: 'USER_PASSWORD_AUTH',
      ClientId: 'local-till',
      AuthParameters: { USERNAME: email, PASSWORD: demoPassword },
    }),
  });
  if (!answer.ok) throw new Error(`${email} could not sign in: ${await answer.text()}`);
  const { AuthenticationResult: tokens } = (await answer.json()) as {
    AuthenticationResult: { IdToken: string };
  };
  return tokens.IdToken;
}

/**
 * Changes the back end's behaviour for a test, for example to slow down all responses. `devSwitch` is the end of the
 * route's path, such as "slow".
 */
export async function callDevSwitch(address: string, devSwitch: string, body: object): Promise<void> {
  const answer = await fetch(`${address}/api/dev/${devSwitch}`, {
    method: 'POST',
    body: JSON.stringify(body),
  });
  if (!answer.ok) throw new Error(await answer.text());
}
