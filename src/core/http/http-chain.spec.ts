/*
 * Sends requests through the real chain of interceptors and plays the back end with Angular's
 * `HttpTestingController`. A test starts a request, waits with `sent()` until it has passed the
 * chain, answers it with `flush()`, and then checks what the caller gets. The user pool, the
 * secure storage and the page navigation are fakes, so the tests decide whether a sign-in can be
 * renewed and see which page opens. The order of the interceptors is part of what is tested.
 */
import { HttpClient, HttpErrorResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { filter, firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { SignInRefusedError, UserPool } from '../../platform/clouds/user-pool';
import { BackEndReach } from '../connection/back-end-reach';
import { ReachInterceptor } from '../connection/reach-interceptor';
import { expectInConsole } from '../console.testing';
import { SecureStorageService } from '../storage/secure-storage-service';
import { eventually } from '../timing/eventually.testing';
import { AuthTokenInterceptor } from './auth-token-interceptor';
import { inBackground } from './back-end-request';
import { GzipJsonInterceptor } from './gzip-json-interceptor';
import { HostInterceptor } from './host-interceptor';
import { ResponseMessageInterceptor } from './response-message-interceptor';
import { UnauthorizedInterceptor } from './unauthorized-interceptor';

/**
 * `GzipJsonInterceptor` requests bytes from the back end, so the fake answers have to be an
 * `ArrayBuffer` too.
 */
const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).buffer;

async function zip(value: unknown): Promise<ArrayBuffer> {
  return new Response(
    new Blob([encode(value)]).stream().pipeThrough(new CompressionStream('gzip')),
  ).arrayBuffer();
}

/**
 * The stored token is the word "token", so "Bearer token" in the tests means the sign-in from
 * before any renewal. `setItem` stores nothing, so a renewed token can't leak into the next test
 * through this object.
 */
const secrets: Record<string, string> = { idToken: 'token', creds: '{"email":"a@b.example","password":"p"}' };
const secureStorage = {
  getItem: (key: string) => Promise.resolve(secrets[key] ?? null),
  setItem: () => Promise.resolve(),
};
const unauthorized = { status: 401, statusText: 'Unauthorized' };

describe('the app’s HTTP interceptors', () => {
  let http: HttpClient;
  let server: HttpTestingController;
  const navigateRoot = vi.fn((_page: string) => Promise.resolve(true));
  const signIn = vi.fn<UserPool['signIn']>();

  // By default the user pool refuses the sign-in, so a renewal fails unless the test sets another
  // result. Clearing the local storage matters for the tests that depend on the stored language.
  beforeEach(() => {
    localStorage.clear();
    navigateRoot.mockClear();
    signIn.mockReset().mockRejectedValue(new SignInRefusedError('No.'));
    // `HostInterceptor` comes first because it sets the mark `TO_BACK_END`, which later
    // interceptors read. `ReachInterceptor` stands before `UnauthorizedInterceptor`, so it sees
    // the result of the repeated request and not the first 401.
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(
          withInterceptors([
            HostInterceptor,
            ResponseMessageInterceptor,
            AuthTokenInterceptor,
            ReachInterceptor,
            UnauthorizedInterceptor,
            GzipJsonInterceptor,
          ]),
        ),
        provideHttpClientTesting(),
        { provide: NavController, useValue: { navigateRoot } },
        provideTranslateService(),
        { provide: UserPool, useValue: { signIn } },
        { provide: SecureStorageService, useValue: secureStorage },
      ],
    });
    http = TestBed.inject(HttpClient);
    server = TestBed.inject(HttpTestingController);
  });

  // A request leaves the chain late, because `AuthTokenInterceptor` first waits for the stored
  // token. `expectOne` throws unless exactly one open request matches, and then takes it off the
  // list. That is why the same URL can be awaited again when a request is repeated.
  async function sent(url: string): Promise<TestRequest> {
    return eventually(() => server.expectOne((request) => request.urlWithParams.includes(url)));
  }

  // The prefix decides: "/api" is a known target, whereas "https:" and "/assets" are not. The last
  // URL also starts with "/api", but its signature parameter makes `HostInterceptor` pass it on
  // unmarked.
  it.each([
    ['/api/pos/settings', 'Bearer token'],
    ['https://elsewhere.example/api/pos/settings', null],
    ['/assets/i18n/ar.json', null],
    ['/api/file?X-Amz-Algorithm=AWS4', null],
  ])('sends the user’s token only to our own back end (request to %s)', async (url, authorization) => {
    const answer = firstValueFrom(http.get(url));
    const request = await sent(url);
    expect(request.request.headers.get('Authorization')).toBe(authorization);
    // The response type shows whether `GzipJsonInterceptor` has handled the request: it asks for
    // bytes, and other requests still expect parsed JSON.
    request.flush(request.request.responseType === 'arraybuffer' ? encode([]) : []);
    await answer;
  });

  it('the caller gets the back end’s response decompressed and without the field `responseMessage`', async () => {
    const answer = firstValueFrom(http.get('/api/products'));
    // Both headers are needed. If one is missing, `parseBody()` reads the zipped bytes as plain
    // text and fails to parse them.
    (await sent('/api/products')).flush(await zip({ name: 'شاي', responseMessage: 'Loaded' }), {
      headers: { 'X-Content-Encoding': 'gzip', 'X-Content-Unzip-Type': 'application/json' },
    });
    await expect(answer).resolves.toEqual({ name: 'شاي' });
  });

  it('passes the back end’s error message on to the caller', async () => {
    const answer = firstValueFrom(http.post('/api/sell', {}));
    // The error body arrives as bytes as well. `withParsedBody()` turns it back into an object,
    // without which the caller couldn't read `message`.
    (await sent('/api/sell')).flush(encode({ message: 'Sold out' }), { status: 409, statusText: 'Conflict' });
    await expect(answer).rejects.toMatchObject({ status: 409, error: { message: 'Sold out' } });
    expect(navigateRoot).not.toHaveBeenCalled();
  });

  it('renews an expired sign-in only once, even if several requests have failed with status 401', async () => {
    signIn.mockResolvedValue('new');
    const answers = Promise.all(['/api/taxes', '/api/products'].map((url) => firstValueFrom(http.get(url))));
    // Both requests must be open before the first 401 is sent. This way, the second failure
    // arrives while the renewal for the first is still running, and both have to share it.
    const requests = [await sent('/api/taxes'), await sent('/api/products')];
    for (const request of requests) request.flush(encode({}), unauthorized);
    for (const url of ['/api/taxes', '/api/products']) {
      const repeated = await sent(url);
      expect(repeated.request.headers.get('Authorization')).toBe('Bearer new');
      repeated.flush(encode(url));
    }
    await expect(answers).resolves.toEqual(['/api/taxes', '/api/products']);
    expect(signIn).toHaveBeenCalledOnce();
  });

  it.each([
    ['the token has expired and the user pool doesn’t answer', unauthorized, encode({})],
    ['a Wi-Fi hotspot answers with its own page', {}, new TextEncoder().encode('<html>').buffer],
  ])('treats the app as offline when %s', async (_, status, body) => {
    // An ordinary error stands for a user pool that can't be reached, unlike the
    // `SignInRefusedError` from `beforeEach`, which is a definite refusal.
    signIn.mockRejectedValue(new Error('No answer.'));
    if (status === unauthorized) expectInConsole('The sign-in could not be renewed.');
    // Subscribes before the request fails, so that the change to offline can't be missed.
    const isOffline = firstValueFrom(TestBed.inject(BackEndReach).isReachable$.pipe(filter((is) => !is)));
    const answer = firstValueFrom(http.get('/api/taxes')).catch((error: unknown) => error);
    (await sent('/api/taxes')).flush(body, status);
    expect(await answer).toBeInstanceOf(HttpErrorResponse);
    // After the failed request, the app sends a small test request to find out whether the back end can be reached.
    (await sent('/api/settings/overview')).flush(body, status);
    await isOffline;

    // As soon as the network is back, the next test request renews the sign-in, and the app is online again.
    signIn.mockResolvedValue('new');
    const isOnline = firstValueFrom(TestBed.inject(BackEndReach).isReachable$.pipe(filter(Boolean)));
    // In the 401 case, the test request still carries the old token. It has to fail once more
    // before the sign-in is renewed and the request is repeated with "new". In the hotspot case
    // the token was never refused, so the next test request already succeeds.
    if (status === unauthorized) (await sent('/api/settings/overview')).flush(body, status);
    const last = await sent('/api/settings/overview');
    const token = status === unauthorized ? 'new' : 'token';
    expect(last.request.headers.get('Authorization')).toBe(`Bearer ${token}`);
    last.flush(encode({}));
    await isOnline;
  });

  it('asks the user to sign in again if the back end refuses even the renewed token', async () => {
    signIn.mockResolvedValue('new');
    // The first request is answered twice: 401 for the old token, then 401 for the renewed one.
    // The second request gets a single 401 and fails without another renewal, so `signIn` has
    // still run just once.
    for (const times of [2, 1]) {
      const answer = firstValueFrom(http.get('/api/taxes')).catch((error: unknown) => error);
      for (let time = 0; time < times; time++) (await sent('/api/taxes')).flush(encode({}), unauthorized);
      expect(await answer).toBeInstanceOf(HttpErrorResponse);
    }
    expect(signIn).toHaveBeenCalledOnce();
    expect(navigateRoot).toHaveBeenCalledWith('/auth/select-language', { replaceUrl: true });
  });

  // The columns are the URL, the stored language, whether the request runs in the background, and
  // the page that should open. `undefined` means that no page opens.
  it.each([
    ['/api/taxes', 'ar', false, '/auth/login'],
    ['/api/taxes', null, false, '/auth/select-language'],
    ['/api/taxes', 'ar', true, undefined],
    ['https://elsewhere.example/taxes', 'ar', false, undefined],
  ])(
    'after a 401 from %s, the right page opens (language: %s, background request: %s): %s',
    async (url, language, isOwn, target) => {
      // The renewal is tried, and its failure logged, for back-end requests, including the
      // background one. The foreign URL gets no mark, so its 401 goes straight to the caller.
      if (url.startsWith('/')) expectInConsole('The sign-in could not be renewed.');
      if (language) localStorage.setItem('language', language);
      const context = isOwn ? inBackground() : undefined;
      const answer = firstValueFrom(http.get(url, { context })).catch((error: unknown) => error);
      const request = await sent(url);
      request.flush(request.request.responseType === 'arraybuffer' ? encode({}) : {}, unauthorized);
      expect(await answer).toBeInstanceOf(HttpErrorResponse);
      // Lets pending promises finish before the check. Otherwise the cases that expect no page
      // could pass merely because the navigation hadn't happened yet.
      await new Promise((resolve) => setTimeout(resolve));
      expect(navigateRoot.mock.calls[0]?.[0]).toEqual(target);
    },
  );
});
