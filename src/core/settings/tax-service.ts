import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable, share, takeUntil } from 'rxjs';
import type { TaxationType } from '../app-constants';
import { SessionEvents } from '../session/session-events';

/** One of the merchant's taxes. All rates are in percent. */
export interface Tax {
  readonly id: number;
  readonly name: string;
  readonly code?: string;
  /**
   * The total rate of this tax. The taxes in `TaxLines` are added to the price first. `CoumpoundTax` is then charged on
   * that sum. For example, 5% and 10% in `TaxLines` and 2% in `CoumpoundTax` make 17.3%, because 115 × 1.02 = 117.3.
   */
  readonly rate: number;
  readonly TaxLines?: readonly {
    readonly id?: number;
    readonly name?: string;
    readonly rate: number;
    readonly taxId?: number;
  }[];
  /** The ID of the tax in `CoumpoundTax`. `null` if there is no compound tax. */
  readonly coumpoundTaxLineId?: number | null;
  readonly CoumpoundTax?: { readonly id?: number; readonly name?: string; readonly rate: number } | null;
}

/** The merchant's tax settings. All fields are missing until the merchant has set up taxes. */
export interface TaxConfiguration {
  readonly taxId?: number;
  readonly sellTaxation?: TaxationType;
  readonly costTaxation?: TaxationType;
}

/**
 * The merchant's tax settings as they are stored in quotations. The values are the same as in `TaxConfiguration`, but
 * the fields have other names. All fields are missing if the back end sent no tax settings.
 */
export interface PriceConfiguration {
  /** Despite its name, this is the ID of the default tax and not its rate. */
  readonly defaultTaxRate?: number;
  readonly sellTaxStatus?: TaxationType;
  readonly costTaxStatus?: TaxationType;
  readonly id?: number;
}

@Service()
export class TaxService {
  private readonly http = inject(HttpClient);

  /**
   * All callers share one request. If the same URL were requested twice at the same time, the browser would delay the
   * second request until the first one is answered.
   */
  private readonly configuration = this.http
    .get<TaxConfiguration | null>('/api/taxes/configuration', { observe: 'response' })
    .pipe(takeUntil(inject(SessionEvents).signedOut), share());

  getAllTaxes(): Observable<Tax[]> {
    return this.http.get<Tax[]>('/api/taxes');
  }

  getTaxConfiguration(): Observable<TaxConfiguration> {
    return this.configuration.pipe(map(({ body }) => body ?? {}));
  }

  getUserPricesConfiguration(): Observable<PriceConfiguration> {
    return this.configuration.pipe(
      map(({ status, body }) =>
        status === 200 && body
          ? {
              defaultTaxRate: body.taxId,
              sellTaxStatus: body.sellTaxation,
              costTaxStatus: body.costTaxation,
              id: body.taxId,
            }
          : {},
      ),
    );
  }
}
