import { HttpClient, HttpErrorResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { SecureStorageService } from '../secure-storage-service';
import { AuthTokenInterceptor } from './auth-token-interceptor';
import { GzipJsonInterceptor } from './gzip-json-interceptor';
import { HostInterceptor } from './host-interceptor';
import { ResponseMessageInterceptor } from './response-message-interceptor';
import { UnauthorizedInterceptor } from './unauthorized-interceptor';

const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).buffer;

async function zip(value: unknown): Promise<ArrayBuffer> {
  return new Response(
    new Blob([encode(value)]).stream().pipeThrough(new CompressionStream('gzip')),
  ).arrayBuffer();
}

describe('the HTTP chain', () => {
  let http: HttpClient;
  let server: HttpTestingController;
  const navigateByUrl = vi.fn();

  beforeEach(() => {
    localStorage.clear();
    navigateByUrl.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(
          withInterceptors([
            HostInterceptor,
            ResponseMessageInterceptor,
            AuthTokenInterceptor,
            UnauthorizedInterceptor,
            GzipJsonInterceptor,
          ]),
        ),
        provideHttpClientTesting(),
        { provide: Router, useValue: { navigateByUrl } },
        { provide: SecureStorageService, useValue: { getItem: () => Promise.resolve('token') } },
      ],
    });
    http = TestBed.inject(HttpClient);
    server = TestBed.inject(HttpTestingController);
  });

  async function sent(url: string): Promise<TestRequest> {
    return vi.waitFor(() => server.expectOne((request) => request.urlWithParams.includes(url)));
  }

  it.each([
    ['/api/pos/settings', 'Bearer token'],
    ['https://elsewhere.example/api/pos/settings', null],
    ['/assets/i18n/ar.json', null],
    ['/api/file?X-Amz-Algorithm=AWS4', null],
  ])('shows the token of the user to our own back end only: %s', async (url, authorization) => {
    const answer = firstValueFrom(http.get(url));
    const request = await sent(url);
    expect(request.request.headers.get('Authorization')).toBe(authorization);
    request.flush(request.request.responseType === 'arraybuffer' ? encode([]) : []);
    await answer;
  });

  it('unpacks answers that are marked as compressed, and drops the text for web pages', async () => {
    const answer = firstValueFrom(http.get('/api/products'));
    (await sent('/api/products')).flush(await zip({ name: 'شاي', responseMessage: 'Loaded' }), {
      headers: { 'X-Content-Encoding': 'gzip', 'X-Content-Unzip-Type': 'application/json' },
    });
    await expect(answer).resolves.toEqual({ name: 'شاي' });
  });

  it('hands a refusal with its message to the caller', async () => {
    const answer = firstValueFrom(http.post('/api/sell', {}));
    (await sent('/api/sell')).flush(encode({ message: 'Sold out' }), { status: 409, statusText: 'Conflict' });
    await expect(answer).rejects.toMatchObject({ status: 409, error: { message: 'Sold out' } });
    expect(navigateByUrl).not.toHaveBeenCalled();
  });

  it.each([
    ['/api/taxes', 'ar', ['/auth/login']],
    ['/api/taxes', null, ['/auth/select-language']],
    ['https://elsewhere.example/taxes', 'ar', undefined],
  ])('leads from an expired sign-in to a new one: %s, %s', async (url, language, target) => {
    if (language) localStorage.setItem('language', language);
    const answer = firstValueFrom(http.get(url)).catch((error: unknown) => error);
    const request = await sent(url);
    request.flush(request.request.responseType === 'arraybuffer' ? encode({}) : {}, {
      status: 401,
      statusText: 'Unauthorized',
    });
    expect(await answer).toBeInstanceOf(HttpErrorResponse);
    expect(navigateByUrl.mock.calls[0]).toEqual(target);
  });
});
