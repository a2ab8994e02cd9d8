import { startBackEnd, type RunningBackEnd } from './back-end';
import { identityToken } from './demo-client.testing';
import { isFields, type Fields } from './http/fields';

/** A running back end with one signed-in user, for tests that call the API as the app does. */
export interface TestClient {
  readonly backEnd: RunningBackEnd;
  /** Sends a request and returns the parsed response with its status. `body` is sent as JSON. */
  send(method: string, path: string, body?: unknown): Promise<{ status: number; body: unknown }>;
  /**
   * Sends a request and returns the JSON object in the response. Throws if the status isn't 200 or the body isn't a
   * JSON object.
   */
  ask(method: string, path: string, body?: unknown): Promise<Fields>;
  /** Signs in another user and returns a client that sends requests as this user. */
  as(email: string): Promise<TestClient>;
}

export async function startTestBackEnd(email = 'manager@example.com'): Promise<TestClient> {
  return signInClient(await startBackEnd({ port: 0, appFolder: 'src' }), email);
}

export async function signInClient(backEnd: RunningBackEnd, email: string): Promise<TestClient> {
  const token = await identityToken(backEnd.address, email);
  const client: TestClient = {
    backEnd,
    as: (other) => signInClient(backEnd, other),
    async send(method, path, body) {
      const response = await fetch(`${backEnd.address}${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        ...(body === undefined ? {} : { body: JSON.stringify(body) }),
      });
      const zipped = response.headers.get('X-Content-Encoding') === 'gzip' && response.body;
      const text = zipped
        ? await new Response(zipped.pipeThrough(new DecompressionStream('gzip'))).text()
        : await response.text();
      return { status: response.status, body: text === '' ? undefined : JSON.parse(text) };
    },
    async ask(method, path, body) {
      const answer = await client.send(method, path, body);
      if (answer.status !== 200 || !isFields(answer.body)) {
        throw new Error(`${method} ${path} answered ${answer.status}: ${JSON.stringify(answer.body)}`);
      }
      return answer.body;
    },
  };
  return client;
}
