/*
 * Tests how failed requests change the reachable state, with both interceptors in place and a fake
 * server in the back end's role. Each test fails an ordinary request, answers the probe that
 * follows, and compares the recorded states.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { HostInterceptor } from '../http/host-interceptor';
import { eventually } from '../timing/eventually.testing';
import { BackEndReach } from './back-end-reach';
import { ReachInterceptor } from './reach-interceptor';

let http: HttpClient;
let server: HttpTestingController;
let states: boolean[];

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([HostInterceptor, ReachInterceptor])),
      provideHttpClientTesting(),
    ],
  });
  http = TestBed.inject(HttpClient);
  server = TestBed.inject(HttpTestingController);
  states = [];
  // Subscribing records the initial `true` at once, so every expected list starts with it.
  TestBed.inject(BackEndReach).isReachable$.subscribe((isReachable) => states.push(isReachable));
});

function ask(url: string) {
  http.get(url).subscribe({ error: () => undefined });
  return server.expectOne((request) => request.url.endsWith(url));
}
/**
 * The probe isn't there at once, and a repeated one comes only after a pause, so this keeps
 * looking until it appears.
 */
const probe = () => eventually(() => server.expectOne('/api/settings/overview'));
const gone = () => new ProgressEvent('error');

it('treats the app as offline while the back end doesn’t answer', async () => {
  ask('/api/sell').error(gone());
  (await probe()).error(gone());
  await eventually(() => expect(states).toEqual([true, false]));
  (await probe()).flush(null, { status: 503, statusText: 'No back end' });
  // A 503 doesn't count as an answer, and a repeated `false` isn't emitted again.
  expect(states).toEqual([true, false]);

  // Any response shows that the back end can be reached, even an error such as 404.
  ask('/api/taxes').flush(null, { status: 404, statusText: 'No' });
  await eventually(() => expect(states).toEqual([true, false, true]));
});

it('keeps the app online when only one service of the back end is down', async () => {
  ask('/api/booking').flush(null, { status: 503, statusText: 'Busy' });
  (await probe()).flush({});
  // Lets the probe's pending promises finish first; otherwise a wrong `false` could arrive after
  // the check.
  await new Promise((resolve) => setTimeout(resolve));
  expect(states).toEqual([true]);
});
