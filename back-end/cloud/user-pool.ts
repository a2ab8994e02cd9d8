/*
 * Answers sign-in requests in the Cognito JSON format. One POST route handles the `InitiateAuth`
 * operation, named in the `X-Amz-Target` header, and checks the request step by step before it
 * looks at the credentials. Each failed check ends the request with an error type. Only a user who
 * passes them all reaches `signIn`, which issues three tokens.
 */
import { Hono } from 'hono';
import { isFields, textOf } from '../http/fields';
import type { BackEnd, User } from '../state';

const contentType = 'application/x-amz-json-1.1';
const refreshTokenLifetimeSeconds = 30 * 24 * 60 * 60;

/**
 * Simulates the "user pool", the cloud service that checks a user's e-mail address and password. The app uses the
 * client library of this service, so the responses must have the format that the library expects.
 */
export function userPoolRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.post('/', async (c) => {
    // The client reads the kind of error from `__type`, as the status is 400 for all errors except
    // the simulated outage.
    const fail = (type: string, message: string, status: 400 | 503 = 400) =>
      c.body(JSON.stringify({ __type: type, message }), status, { 'Content-Type': contentType });

    if (backEnd.switches.userPoolDown) return fail('InternalErrorException', 'The user pool is down.', 503);
    if (c.req.header('X-Amz-Target') !== 'AWSCognitoIdentityProviderService.InitiateAuth') {
      return fail('UnknownOperationException', 'Only InitiateAuth is offered.');
    }
    // A body that isn't valid JSON becomes `undefined`, so it gets the same answer as missing
    // parameters instead of an unhandled error.
    const body: unknown = await c.req.json().catch(() => undefined);
    if (!isFields(body) || !isFields(body.AuthParameters)) {
      return fail('SerializationException', 'AuthParameters are missing.');
    }
    if (body.AuthFlow !== 'USER_PASSWORD_AUTH') {
      return fail('InvalidParameterException', 'Only USER_PASSWORD_AUTH is enabled for this client.');
    }
    if (body.ClientId !== backEnd.state.remoteConfiguration.clientId) {
      return fail('ResourceNotFoundException', 'User pool client does not exist.');
    }

    const email = textOf(body.AuthParameters.USERNAME);
    const user = backEnd.state.users.find((candidate) => candidate.email === email);
    // An unknown address and a wrong password give the same answer, so it doesn't reveal which
    // addresses exist.
    if (!user || user.password !== body.AuthParameters.PASSWORD) {
      return fail('NotAuthorizedException', 'Incorrect username or password.');
    }
    // Keep this after the password check, so that only someone with the right password learns that
    // the account is disabled.
    if (user.disabled) return fail('NotAuthorizedException', 'User is disabled.');

    const answer = { AuthenticationResult: signIn(backEnd, user), ChallengeParameters: {} };
    return c.body(JSON.stringify(answer), 200, { 'Content-Type': contentType });
  });
  return routes;
}

/**
 * `ExpiresIn` must match the lifetime of the ID and access tokens, so both come from the same
 * switch. The refresh token always lasts 30 days.
 */
function signIn({ tokens, switches }: BackEnd, user: User) {
  const sub = String(user.id);
  const lifetime = switches.tokenLifetimeSeconds;
  return {
    IdToken: tokens.issue('id', sub, lifetime, user.email),
    AccessToken: tokens.issue('access', sub, lifetime, user.email),
    RefreshToken: tokens.issue('refresh', sub, refreshTokenLifetimeSeconds),
    ExpiresIn: lifetime,
    TokenType: 'Bearer',
  };
}
