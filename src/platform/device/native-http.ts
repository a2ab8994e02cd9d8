import { CapacitorHttp } from '@capacitor/core';

export interface NativeRequest {
  readonly method: 'GET' | 'POST';
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** Sent as JSON. */
  readonly body?: unknown;
}

export interface NativeResponse {
  readonly status: number;
  readonly data: unknown;
}

/** Requests outside the web view: no rules about other origins, and none of the app's own headers. */
export abstract class NativeHttp {
  /** Settles with any status; rejects when no answer comes. */
  abstract request(request: NativeRequest): Promise<NativeResponse>;
}

/** In a desktop browser an ordinary request. */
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
