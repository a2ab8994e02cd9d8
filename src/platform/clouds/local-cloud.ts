/**
 * Sends a request to the local back end, which simulates the cloud services.
 * A `Date` is sent as `{ $time: "<ISO string>" }`, and converted back in the response.
 */
export async function askLocalCloud<T>(path: string, init?: RequestInit): Promise<T> {
  const response = await fetch(`/cloud/${path}`, init);
  if (!response.ok) {
    throw new Error(`The local cloud answered ${response.status} to "${path}".`, { cause: response.status });
  }
  // The type of the response isn't checked, because the local back end belongs to this project and sends what the
  // caller expects.
  return JSON.parse(await response.text(), withDates) as T;
}

export function jsonRequest(
  method: 'POST' | 'PUT',
  body: unknown,
  headers: Record<string, string> = {},
): RequestInit {
  return {
    method,
    headers: { ...headers, 'Content-Type': 'application/json' },
    body: JSON.stringify(body, withTimes),
  };
}

function withDates(_key: string, value: unknown): unknown {
  const time = (value as { $time?: string } | null)?.$time;
  return time === undefined ? value : new Date(time);
}

/**
 * Marks each `Date` in a request, so that the back end can tell it from an ordinary string. When `JSON.stringify` calls
 * this function, `value` is already a string. Only `this[key]` still contains the `Date`.
 */
function withTimes(this: Record<string, unknown>, key: string, value: unknown): unknown {
  return this[key] instanceof Date ? { $time: value } : value;
}
