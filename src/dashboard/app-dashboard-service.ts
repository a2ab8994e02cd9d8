import { formatDate } from '@angular/common';
import { HttpClient, type HttpResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { address } from '../core/http/address';
import { RegisterReportsService } from '../registers/register-reports-service';
import type { RegisterLogsReport } from '../registers/register-sums';

/**
 * Tells the back end which earlier period to compare the figures with: last week for `currentWeek`, yesterday for
 * `today`, and last month for `currentMonth`. At most one flag is set.
 */
export interface DashboardPeriodFlags {
  readonly currentWeek?: boolean;
  readonly today?: boolean;
  readonly currentMonth?: boolean;
}

/** The key figures of a period. The `lastCycle…` fields contain the figures of the previous period. */
export interface DashboardSalesSummary {
  readonly salesCount: number;
  readonly totalSales: number;
  readonly profit: number;
  readonly expenses: number;
  readonly lastCycleSalesCount: number;
  readonly lastCycleSales: number;
  readonly lastCycleProfit: number;
  readonly lastCycleExpenses: number;
  readonly monthlyTarget: number;
  /** The unit of the period that the current figures are compared with: "day", "week" or "month". */
  readonly correspondingPeriodUnit?: string;
}

/** The summary as the back end sends it. Figures may be missing, or they may be strings. */
type SentSummary = { readonly [Name in keyof DashboardSalesSummary]?: unknown };

export interface PaymentMethodReport {
  readonly paymentMethodsValues?: readonly { readonly name: string; readonly total?: number }[];
  /** The total amount that was sold on credit. */
  readonly postPay?: number;
  readonly total?: number;
}

export interface DailySalesPoint {
  /** The day in the format "YYYY-MM-DD". */
  readonly date: string;
  readonly sales: number;
  readonly salesCount: number;
}

export interface TopSalesItem {
  readonly name: string;
  readonly sales: number;
  /** The quantity that was sold. Only `getTop10ProductsChart` returns this field. */
  readonly totalSold?: number;
  /**
   * The quantity in stock, or `null` if the app doesn't keep track of the product's stock. Only `getTop10ProductsChart`
   * returns this field.
   */
  readonly inventory?: number | null;
}

export interface LatestSaleEntry {
  readonly id: number;
  /** Either "order", for an order from an online shop, or the type of an invoice, for example "POSSale". */
  readonly type: string;
  readonly channel: string;
  /** If this is empty, the app shows `reference` instead. */
  readonly invoiceNumber: string;
  readonly reference: string;
  readonly totalTaxInclusive: number;
  readonly stockLocationName: string;
  readonly createdAt: string;
}

interface Period {
  readonly startDate?: Date;
  readonly endDate?: Date;
}

@Service()
export class AppDashboardService {
  private readonly http = inject(HttpClient);
  private readonly registers = inject(RegisterReportsService);

  /**
   * Loads the key figures. `branches` contains the IDs of the branches, separated by commas. `undefined` means all
   * branches.
   */
  getDashboardSales(
    branches: string | undefined,
    from: Date,
    to: Date,
    flags: DashboardPeriodFlags = {},
  ): Observable<DashboardSalesSummary> {
    const flag = (['currentWeek', 'today', 'currentMonth'] as const).find((name) => flags[name]);
    const params = {
      startDate: from.toISOString(),
      endDate: to.toISOString(),
      ...(flag && { [flag]: 'true' }),
      ...(branches && { branches }),
      timezone: timezone(),
    };
    return this.http.get<SentSummary>('/api/dashboard/v3', { params }).pipe(map(readSummary));
  }

  /** Emits `null` if the back end has no report for this period. */
  getPaymentMethodReport({
    startDate,
    endDate,
    location = '',
  }: Period & { readonly location?: string }): Observable<PaymentMethodReport | null> {
    const params = {
      startDate: startDate?.toUTCString() ?? '',
      endDate: endDate?.toUTCString() ?? '',
      location,
      paymentStartDate: localDay(startDate),
    };
    return this.http
      .get<PaymentMethodReport>('/api/paymentMethods-report', { params, observe: 'response' })
      .pipe(map(bodyIfOk));
  }

  /** Sets the sales target of a branch for the month that contains the date `from`. */
  setSalesTarget(
    target: number,
    locationId: string,
    from: Date,
    to: Date,
  ): Observable<{ readonly target: number }> {
    return this.http.put<{ readonly target: number }>(address`/api/dashboard/sales-target/${locationId}`, {
      endDate: to.toISOString(),
      startDate: from.toISOString(),
      target,
      timezone: timezone(),
    });
  }

  getInventoryValue({
    location,
  }: {
    readonly location?: string;
  }): Observable<{ readonly inventoryValue?: number }> {
    // For the inventory value of all locations, the back end expects the string "undefined", not an empty string.
    const params = { location: location || 'undefined' };
    return this.http.get<{ readonly inventoryValue?: number }>('/api/inventory-value', { params });
  }

  getSalesByDayChart(
    from: Date,
    to: Date,
    branches: readonly string[],
  ): Observable<DailySalesPoint[] | null> {
    return this.getChart('days', from, to, branches);
  }

  getTop10ProductsChart(
    from: Date,
    to: Date,
    branches: readonly string[],
  ): Observable<TopSalesItem[] | null> {
    return this.getChart('products', from, to, branches);
  }

  getTop10CategoriesChart(
    from: Date,
    to: Date,
    branches: readonly string[],
  ): Observable<TopSalesItem[] | null> {
    return this.getChart('categories', from, to, branches);
  }

  getTop10BranchesChart(
    from: Date,
    to: Date,
    branches: readonly string[],
  ): Observable<TopSalesItem[] | null> {
    return this.getChart('branches', from, to, branches);
  }

  getSalesmenChart(from: Date, to: Date, branches: readonly string[]): Observable<TopSalesItem[] | null> {
    return this.getChart('salesmen', from, to, branches);
  }

  getRegisterReports(stockLocationId: number | string): Observable<RegisterLogsReport> {
    return this.registers.getRegisterReports(stockLocationId);
  }

  getLatestInvoicesAndOrders(limit: number, offset: number): Observable<LatestSaleEntry[]> {
    return this.http.get<LatestSaleEntry[]>('/api/dashboard/latest-sales', { params: { offset, limit } });
  }

  private getChart<Item>(
    name: string,
    from: Date,
    to: Date,
    branches: readonly string[],
  ): Observable<Item[] | null> {
    const params = {
      startDate: from.toISOString(),
      endDate: to.toISOString(),
      timezone: timezone(),
      branches: branches.join(','),
    };
    return this.http.get<Item[] | null>(`/api/dashboard/charts/${name}`, { params });
  }
}

function readSummary({ correspondingPeriodUnit, ...sent }: SentSummary): DashboardSalesSummary {
  const figure = (name: keyof typeof sent) => Number(sent[name]) || 0;
  return {
    salesCount: figure('salesCount'),
    totalSales: figure('totalSales'),
    profit: figure('profit'),
    expenses: figure('expenses'),
    lastCycleSalesCount: figure('lastCycleSalesCount'),
    lastCycleSales: figure('lastCycleSales'),
    lastCycleProfit: figure('lastCycleProfit'),
    lastCycleExpenses: figure('lastCycleExpenses'),
    monthlyTarget: figure('monthlyTarget'),
    ...(typeof correspondingPeriodUnit === 'string' && { correspondingPeriodUnit }),
  };
}

function bodyIfOk<Body>({ status, body }: HttpResponse<Body>): Body | null {
  return status === 200 ? body : null;
}

/** Formats the date in the device's time zone and without leading zeros, for example "2024-3-1". */
function localDay(date: Date | undefined): string {
  return date ? formatDate(date, 'y-M-d', 'en-US') : '';
}

function timezone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone;
}
