/*
 * Shows the current choice of branches and dates and passes changes on to the filter service,
 * which holds the state. Branches are chosen in a sheet that writes to the service itself, so
 * nothing comes back here from it. Dates come back through `setPeriod`, which stores them and
 * refreshes the dashboard.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline } from 'ionicons/icons';
import type { Period } from '../../components/date-range/period';
import { PeriodFieldComponent } from '../../components/date-range/period-field-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { DashboardFilterService } from '../dashboard-filter-service';

/**
 * The dynamic import keeps the modal's code out of this component's own bundle. `showBranch` has
 * to wait for it.
 */
const loadBranches = fetchAhead(() => import('./branch-modal-component'));

/** Lets the user choose the branches and the dates for the figures on the dashboard. */
@Component({
  selector: 'app-dashboard-filter',
  template: `
    <h2>{{ 'Quick Preview' | translate }}</h2>
    <div class="fields">
      <button id="choose-branches" type="button" class="choice-field" (click)="showBranch()">
        <span>
          {{ 'Branches' | translate }}:
          @for (name of names(); track $index) {
            <bdi>{{ name | translate }}</bdi>{{ $last ? '' : ', ' }}
          }
        </span>
        <ion-icon [icon]="icon" aria-hidden="true" />
      </button>
      <app-period-field id="choose-dates" [period]="filter.period()" (periodChange)="setPeriod($event)" />
    </div>
  `,
  styleUrls: ['../../components/date-range/choice-field.css', './dashboard-filter-component.css'],
  imports: [IonIcon, PeriodFieldComponent, TranslatePipe],
})
export class DashboardFilterComponent {
  protected readonly filter = inject(DashboardFilterService);
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly usage = inject(UsageEvents);
  private readonly connection = inject(OnlineOfflineService);

  protected readonly icon = chevronDownOutline;

  /**
   * The chosen branches are always taken from `branches`, so equal lengths mean that all are
   * chosen. That includes the case where none is ticked, as `chosen` then returns all. With one of
   * three ticked, only its name is shown.
   */
  protected readonly names = computed(() => {
    const chosen = this.filter.chosen();
    const isAll = chosen.length === this.filter.branches().length;
    return isAll ? ['All'] : chosen.map(({ name }) => name);
  });

  async showBranch(): Promise<void> {
    // Checked before the import, which may need the network to fetch the modal's code.
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    const { BranchModalComponent } = await loadBranches();
    await this.overlays.openSheet(BranchModalComponent, { inputs: { filter: this.filter }, tall: true });
  }

  /**
   * The refresh also sets the time from which the date range is worked out. It loads the figures
   * again even if the user picks the same dates, which alone would leave `query` unchanged.
   */
  setPeriod(period: Period): void {
    this.usage.log('dashboard_filter', { type: 'date' });
    this.filter.period.set(period);
    this.filter.refresh();
  }
}
