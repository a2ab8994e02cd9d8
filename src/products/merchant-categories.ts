import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { BehaviorSubject, filter, map, type Observable, take, takeUntil, tap } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import { SessionEvents } from '../core/session/session-events';
import { CategoryModel, type CategoryRecord } from './category-model';
import { setCategoryParents } from './set-category-parents';

/** Loads the merchant's categories from the back end and keeps them in memory until the user signs out. */
@Service()
export class MerchantCategories {
  private readonly http = inject(HttpClient);
  private readonly session = inject(SessionEvents);
  private readonly known = new BehaviorSubject<readonly CategoryModel[] | undefined>(undefined);
  /** Emits the categories as soon as `get` has loaded them. Subscribing to `fetched` doesn't load anything. */
  readonly fetched = this.known.pipe(filter((categories) => categories !== undefined));

  constructor() {
    this.session.signedOut.subscribe(() => this.known.next(undefined));
  }

  get areFetched(): boolean {
    return this.known.value !== undefined;
  }

  /**
   * Returns the categories, and loads them if necessary. If the sign-in has expired, the request fails without opening
   * the sign-in page, so that the app can use the copy of the categories on the device.
   */
  get(): Observable<readonly CategoryModel[]> {
    if (this.areFetched) return this.fetched.pipe(take(1));
    return this.http.get<CategoryRecord[]>('/api/categories', { context: inBackground() }).pipe(
      takeUntil(this.session.signedOut),
      map((records) => records.map((record) => new CategoryModel(record))),
      tap((categories) => {
        for (const category of categories) setCategoryParents(categories, category);
        this.known.next(categories);
      }),
    );
  }
}
