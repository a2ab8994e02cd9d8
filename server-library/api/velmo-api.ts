import ky, { type KyInstance } from 'ky';
import { HeaderKey } from './header-key';

export interface RetryConfig {
  /** Whether failed requests are retried. A `RetryConfig` without this field turns the retries off. */
  readonly enable?: boolean;
  /** The maximum number of retries after the first attempt. */
  readonly maxRetry: number;
  /** The delay before the first retry. The second retry waits twice as long, the third one three times as long. */
  readonly retryDelayMs: number;
}

export interface ApiResponse<T = unknown> {
  readonly data: T;
  readonly status: number;
  readonly statusText: string;
}

export type ApiHeaders = Readonly<Record<string, string>>;
export type ApiParams = Readonly<Record<string, string | number | boolean | undefined>>;

type Method = 'get' | 'delete' | 'post' | 'put' | 'patch';

/**
 * The client for one back-end service. By default, it retries failed GET, PUT and DELETE requests. If all attempts
 * fail, the caller gets the last error unchanged. POST and PATCH requests are never retried, because a repeated request
 * could store the same record twice.
 */
export class VelmoApi {
  private readonly http: KyInstance;

  constructor(
    baseUrl: string,
    apiKey: string,
    additionalHeaders: ApiHeaders = {},
    retryConfig: RetryConfig = { enable: true, maxRetry: 2, retryDelayMs: 1000 },
  ) {
    const headers = new Headers(additionalHeaders);
    headers.set(HeaderKey.ApiKey, apiKey);
    const { enable = false, maxRetry, retryDelayMs } = retryConfig;
    this.http = ky.create({
      prefix: baseUrl,
      headers,
      timeout: false,
      retry: {
        limit: enable ? maxRetry : 0,
        delay: (attempt) => attempt * retryDelayMs,
        afterStatusCodes: [],
      },
      hooks: {
        beforeRetry: [
          ({ retryCount, error, request }) => {
            // Don't log the whole error or the headers, since both contain the API key.
            const requestConfig = { method: request.method, url: request.url };
            console.error('Retrying API call:', { retryCount, error: String(error), requestConfig });
          },
        ],
      },
    });
  }

  get(path: string, params?: ApiParams, headers?: ApiHeaders): Promise<ApiResponse> {
    return this.send('get', path, { params, headers });
  }

  delete(path: string, params?: ApiParams, headers?: ApiHeaders): Promise<ApiResponse> {
    return this.send('delete', path, { params, headers });
  }

  post(path: string, body: unknown, params?: ApiParams, headers?: ApiHeaders): Promise<ApiResponse> {
    return this.send('post', path, { body, params, headers });
  }

  put(path: string, body: unknown, params?: ApiParams, headers?: ApiHeaders): Promise<ApiResponse> {
    return this.send('put', path, { body, params, headers });
  }

  patch(path: string, body: unknown, params?: ApiParams, headers?: ApiHeaders): Promise<ApiResponse> {
    return this.send('patch', path, { body, params, headers });
  }

  private async send(
    method: Method,
    path: string,
    { body, params, headers }: { body?: unknown; params?: ApiParams; headers?: ApiHeaders },
  ): Promise<ApiResponse> {
    const response = await this.http(path, {
      method,
      ...(body !== undefined && { json: body }),
      ...(params && { searchParams: params }),
      ...(headers && { headers }),
    });
    const { status, statusText } = response;
    return { data: parsed(await response.text()), status, statusText };
  }
}

/**
 * Encodes a value as one segment of a URL path. Throws an error for an empty string, "." and "..", because these lead
 * to another URL even when they are encoded.
 */
export function segment(value: string | number): string {
  const text = String(value);
  if (/^\.{0,2}$/.test(text)) throw new Error(`'${text}' can't be a segment of a URL path.`);
  return encodeURIComponent(text);
}

/**
 * Parses the body of a response as JSON. Some services respond with plain text or an empty body, which is returned
 * unchanged.
 */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
