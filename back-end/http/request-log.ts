export interface LoggedRequest {
  readonly at: string;
  readonly method: string;
  readonly path: string;
  readonly query: Readonly<Record<string, string | undefined>>;
  readonly authorized: boolean;
  /** The JSON body, with passwords and tokens masked. */
  readonly body?: unknown;
  readonly status: number;
}

/** Stores the latest requests of the app, so that end-to-end tests can check what the app has sent. */
export class RequestLog {
  private entries: LoggedRequest[] = [];

  constructor(private readonly capacity = 1000) {}

  add(entry: LoggedRequest): void {
    this.entries.push(entry);
    if (this.entries.length > this.capacity) this.entries.shift();
  }

  list(method?: string, pathPrefix = ''): readonly LoggedRequest[] {
    return this.entries.filter(
      (entry) => entry.path.startsWith(pathPrefix) && (!method || entry.method === method.toUpperCase()),
    );
  }

  clear(): void {
    this.entries = [];
  }
}

const secretNames = /password|token$/i;

/** Parses the body of a request for the log and masks all passwords and tokens, even in nested objects. */
export function maskSecrets(text: string): unknown {
  if (text === '') return undefined;
  try {
    return JSON.parse(text, (name, value: unknown) =>
      secretNames.test(name) && typeof value === 'string' && value !== '' ? '***' : value,
    );
  } catch {
    return '(not JSON)';
  }
}
