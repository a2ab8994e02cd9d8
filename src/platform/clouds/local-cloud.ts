/**
 * Sends a request to the local back end, which simulates the cloud services. Times are `Date` objects in the app, and
 * are sent as `{ $time: "<ISO string>" }`.
 */
export async function askLocalCloud<T>(path: string, init?: RequestInit): Promise<T> {
  const response = await fetch(`/cloud/${path}`, init);
  if (!response.ok) {
    throw new Error(`The local cloud answered ${response.status} to "${path}".`, { cause: response.status });
  }
  // The caller knows the type of the answer, because the local back end belongs to this project, too.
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

/** `value` is already a string if the field is a `Date`, so check the original field instead. */
function withTimes(this: Record<string, unknown>, key: string, value: unknown): unknown {
  return this[key] instanceof Date ? { $time: value } : value;
}
