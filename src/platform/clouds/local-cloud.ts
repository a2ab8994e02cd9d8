/**
 * Asks the stand-ins for the cloud services that the local back end serves on the app's own address.
 * Times travel as `{ $time: ISO text }` and are dates on this side.
 */
export async function askLocalCloud<T>(path: string, init?: RequestInit): Promise<T> {
  const response = await fetch(`/cloud/${path}`, init);
  if (!response.ok) {
    throw new Error(`The local cloud answered ${response.status} to "${path}".`, { cause: response.status });
  }
  // Both sides are ours: the caller names the form that the local back end sends.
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

/** `value` is already text where the field was a date. */
function withTimes(this: Record<string, unknown>, key: string, value: unknown): unknown {
  return this[key] instanceof Date ? { $time: value } : value;
}
