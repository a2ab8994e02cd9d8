import { booleanAttribute, Component, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { calendarOutline, chevronDownOutline } from 'ionicons/icons';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { OverlayService } from '../overlays/overlay-service';
import { type Period, periodLabel, rangeAt, thisMonth } from './period';

const loadPicker = fetchAhead(() => import('./datetime-range-picker-component'));

/**
 * A field that shows the chosen period. A tap on the field opens a date picker, where the user can change the period.
 */
@Component({
  selector: 'app-period-field',
  template: `
    <button type="button" class="choice-field" (click)="choose()">
      <ion-icon [icon]="icons.calendar" aria-hidden="true" />
      <span>{{ label() | translate }}</span>
      <ion-icon [icon]="icons.open" aria-hidden="true" />
    </button>
  `,
  styleUrl: './choice-field.css',
  imports: [IonIcon, TranslatePipe],
})
export class PeriodFieldComponent {
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly connection = inject(OnlineOfflineService);

  protected readonly icons = { calendar: calendarOutline, open: chevronDownOutline };

  readonly period = model.required<Period>();
  /**
   * `true` to offer presets for past days, such as "Yesterday" and "Last 7 days". `false` to offer "This week" instead.
   * Other presets, such as "Today", are always offered.
   */
  readonly offersPastDays = input(false, { transform: booleanAttribute });
  protected readonly label = computed(() => periodLabel(this.period()));

  async choose(): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    const { DatetimeRangePickerComponent } = await loadPicker();
    const { preset, isWholeDays } = this.period();
    const range = rangeAt(this.period(), new Date());
    const offersPastDays = this.offersPastDays();
    const picked = await this.overlays.openSheet(DatetimeRangePickerComponent, {
      inputs: {
        appliedFilters: {
          dateInstance: toFormField(range),
          dateSelectionType: toFormField(preset),
          timeSelectionType: toFormField(isWholeDays),
        },
        showThisWeekOpt: !offersPastDays,
        showYesterdayOpt: offersPastDays,
        showLastSevenDaysOpt: offersPastDays,
        showLastThirtyDaysOpt: offersPastDays,
        showLastMonthOpt: offersPastDays,
      },
      tall: true,
    });
    if (!picked) return;
    const { date, dateSelectionType, selectionType } = picked;
    this.period.set(
      date ? { preset: dateSelectionType, range: date, isWholeDays: selectionType } : thisMonth(),
    );
  }
}

/** Wraps a value in the shape of an Angular form field, because the date picker only accepts this shape. */
function toFormField<Value>(value: Value) {
  return () => ({ value: signal(value) });
}
