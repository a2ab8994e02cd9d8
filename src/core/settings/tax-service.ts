import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable, share, takeUntil } from 'rxjs';
import type { TaxationType } from '../app-constants';
import { SessionEvents } from '../session/session-events';

/** A tax of the merchant. Rates are percent. */
export interface Tax {
  readonly id: number;
  readonly name: string;
  readonly code?: string;
  /** of a compound tax the effective total, more than its lines' rates add up to */
  readonly rate: number;
  readonly TaxLines?: readonly {
    readonly id?: number;
    readonly name?: string;
    readonly rate: number;
    readonly taxId?: number;
  }[];
  /** the tax that is charged on top of the lines, and its id */
  readonly coumpoundTaxLineId?: number | null;
  readonly CoumpoundTax?: { readonly id?: number; readonly name?: string; readonly rate: number } | null;
}

/** Fields are missing until the merchant has set up taxes. */
export interface TaxConfiguration {
  readonly taxId?: number;
  readonly sellTaxation?: TaxationType;
  readonly costTaxation?: TaxationType;
}

/** Empty when the tax configuration isn't known. */
export interface PriceConfiguration {
  /** id of the default tax, not a rate */
  readonly defaultTaxRate?: number;
  readonly sellTaxStatus?: TaxationType;
  readonly costTaxStatus?: TaxationType;
  readonly id?: number;
}

@Service()
export class TaxService {
  private readonly http = inject(HttpClient);

  /** A browser asks no address twice at once: whoever wants it, in either form, shares the answer under way. */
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
