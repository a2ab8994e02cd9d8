import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { takeUntil } from 'rxjs';
import { SessionEvents } from '../../core/session/session-events';
import { SettingService } from '../../core/settings/setting-service';
import { ResetSharedState } from '../../state/shared-state-actions';
import type { Salesman } from '../salesman/salesman';
import { setAllStoreUsers, SetSearch, UpdateAllStoreUsers } from './dashboard-state-actions';

export interface DashboardStateModel {
  /** Whether the sell page has a search field. The back end sends this setting together with the layout of the page. */
  readonly hasSearch: boolean;
  /** The shop's users. For each sale, the cashier can choose one of them as the salesperson. */
  readonly salesMans: readonly Salesman[];
}

const defaults: DashboardStateModel = { hasSearch: false, salesMans: [] };

@State<DashboardStateModel>({ name: 'DashboardStateModel', defaults })
@Injectable()
export class DashboardState {
  private readonly settings = inject(SettingService);
  private readonly session = inject(SessionEvents);

  @Selector() static getSearchPermission(state: DashboardStateModel) {
    return state.hasSearch;
  }
  @Selector() static getAllStoreUsers(state: DashboardStateModel) {
    return state.salesMans;
  }

  @Action(SetSearch)
  setSearch(context: StateContext<DashboardStateModel>, { hasSearch }: SetSearch) {
    context.patchState({ hasSearch });
  }

  @Action(setAllStoreUsers)
  setAllStoreUsers(context: StateContext<DashboardStateModel>) {
    this.settings
      .getAllStoreUsers()
      .pipe(takeUntil(this.session.signedOut))
      .subscribe({
        next: (salesMans) => context.patchState({ salesMans }),
        // If the request fails, keep the users from the previous request. The cashier can then choose a salesman even
        // without a network.
        error: () => undefined,
      });
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  @Action(UpdateAllStoreUsers)
  updateAllStoreUsers(context: StateContext<DashboardStateModel>, { salesMans }: UpdateAllStoreUsers) {
    context.patchState({ salesMans });
  }

  @Action(ResetSharedState)
  reset(context: StateContext<DashboardStateModel>) {
    context.setState(defaults);
  }
}
