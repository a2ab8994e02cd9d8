/*
 * Exercises the dashboard service against a simulated back end. Each test subscribes first,
 * because the HTTP client sends nothing before that, then `askedFor` picks up the pending request
 * and its query. Two tests also flush a response and check what the subscriber received, which
 * works without waiting because flushing delivers synchronously.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppDashboardService, type DashboardSalesSummary } from './app-dashboard-service';

/**
 * Months count from 0, so this is 1 March in local time. That keeps the expected day "2024-3-1"
 * the same in every time zone.
 */
const from = new Date(2024, 2, 1);
const to = new Date(2024, 2, 31, 23, 59, 59, 999);
const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;

let dashboard: AppDashboardService;
let backEnd: HttpTestingController;
beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  dashboard = TestBed.inject(AppDashboardService);
  backEnd = TestBed.inject(HttpTestingController);
});

/**
 * Fails unless exactly one pending request matches. `url` excludes the query string, so the
 * parameters can be compared separately.
 */
function askedFor(path: string) {
  const request = backEnd.expectOne(({ url }) => url === path);
  const { params } = request.request;
  return { request, query: Object.fromEntries(params.keys().map((key) => [key, params.get(key)])) };
}

it('replaces key figures that are missing or invalid in the back end’s response with 0', () => {
  const heard = vi.fn<(summary: DashboardSalesSummary) => void>();
  dashboard.getDashboardSales('', from, to, { today: false, currentMonth: true }).subscribe(heard);
  const { request, query } = askedFor('/api/dashboard/v3');
  const range = { startDate: from.toISOString(), endDate: to.toISOString() };
  // `toEqual` also proves absence here: the empty `branches` and the false `today` flag must not
  // be sent.
  expect(query).toEqual({ ...range, currentMonth: 'true', timezone });
  request.flush({ totalSales: '12.5', profit: 'none' });
  expect(heard.mock.lastCall?.[0]).toMatchObject({ totalSales: 12.5, profit: 0, monthlyTarget: 0 });
});

it('sends the start date of the payment report as a day in the device’s time zone', () => {
  const heard = vi.fn();
  dashboard.getPaymentMethodReport({ startDate: from, endDate: to }).subscribe(heard);
  const { request, query } = askedFor('/api/paymentMethods-report');
  expect(query).toEqual({
    startDate: from.toUTCString(),
    endDate: to.toUTCString(),
    location: '',
    paymentStartDate: '2024-3-1',
  });
  request.flush(null, { status: 204, statusText: 'No Content' });
  expect(heard).toHaveBeenCalledWith(null);
});

it('to get the inventory value of all locations, sends "undefined" as the location, as the back end expects', () => {
  dashboard.getInventoryValue({ location: '' }).subscribe();
  expect(askedFor('/api/inventory-value').query).toEqual({ location: 'undefined' });
});
