import { CapacitorHttp } from '@capacitor/core';

export interface NativeRequest {
  readonly method: 'GET' | 'POST';
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** The body of the request, which is sent as JSON. */
  readonly body?: unknown;
}

export interface NativeResponse {
  readonly status: number;
  readonly data: unknown;
}

/**
 * Sends requests outside the web view. The browser's cross-origin rules don't apply to these requests, and the app's
 * HTTP interceptors add no headers to them.
 */
export abstract class NativeHttp {
  /** Resolves with the response, even if its status is an error. Rejects only if there is no response. */
  abstract request(request: NativeRequest): Promise<NativeResponse>;
}

/**
 * Sends HTTP requests. On phones and tablets, native code sends them instead of the web view, so that the browser's
 * CORS rules don't apply. In a desktop browser, they are ordinary browser requests.
 */
export class CapacitorNativeHttp extends NativeHttp {
  async request({ method, url, headers, body }: NativeRequest): Promise<NativeResponse> {
    const type: Record<string, string> = body === undefined ? {} : { 'Content-Type': 'application/json' };
    const response = await CapacitorHttp.request({
      method,
      url,
      headers: { ...type, ...headers },
      data: body,
    });
    return { status: response.status, data: response.data as unknown };
  }
}
