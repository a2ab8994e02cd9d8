/**
 * Sends a request to the local back end, which simulates the cloud services.
 * A `Date` is sent as `{ $time: "<ISO string>" }`, and converted back in the response.
 */
export async function askLocalCloud<T>(path: string, init?: RequestInit): Promise<T> {
  const response = await fetch(`/cloud/${path}`, init);
  if (!response.ok) {
    throw new Error(`The local cloud answered ${response.status} to "${path}".`, { cause: response.status });
  }
  // The type isn't checked, because the local back end belongs to this project and sends what the caller expects.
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
 * Marks each `Date` in a request. `JSON.stringify` has already converted the `Date` into a string when it calls this
 * function. So check the original field, and not `value`.
 */
function withTimes(this: Record<string, unknown>, key: string, value: unknown): unknown {
  return this[key] instanceof Date ? { $time: value } : value;
}
