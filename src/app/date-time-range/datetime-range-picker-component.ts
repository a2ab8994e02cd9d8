/*
 * Lets the user choose a range of days and, if wanted, a time of day for each end, and hands the
 * result to the opener when the sheet closes. On opening, the form's range is split: the days go
 * to dateRange and the times to two text signals. Presets, calendar and clock change these signals
 * separately, and interval() joins them again on Apply. The label of the preset takes another
 * path: it lives in the opener's form, is written there at once and is read back on Apply.
 */
import {
  Component,
  computed,
  inject,
  input,
  type OnInit,
  type Signal,
  signal,
  type WritableSignal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { closeCircleOutline, closeOutline } from 'ionicons/icons';
import { ClockTimePickerComponent } from './clock-time-picker-component';
import {
  type DatePreset,
  datePresets,
  type DateRange,
  isSameDay,
  presetRange,
  startOfDay,
  timeOfDay,
  timeText,
} from './date-range';
import { RangeCalendarComponent } from './range-calendar-component';

/** The opener's form, as far as the picker knows it. */
export interface DateFilterForm {
  readonly dateInstance: () => { readonly value: Signal<DateRange | null> };
  /** label of the preset that made the range, or ""; written as soon as one is picked */
  readonly dateSelectionType: () => { readonly value: WritableSignal<string> };
  /** whole days; without it the picker opens on a time range */
  readonly timeSelectionType?: () => { readonly value: Signal<boolean> };
}

/** What Apply closes the sheet with. */
export interface DateTimeRangeResult {
  /** absent when the range was cleared */
  readonly date?: DateRange;
  /** whole days were chosen */
  readonly selectionType: boolean;
  readonly dateSelectionType: string;
}

/**
 * This text must have the form that timeOfDay() reads, because the time signals start with it and
 * are parsed later.
 */
const MIDNIGHT = '12:00 AM';
const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The entries stand in the order of getMonth(), which counts from 0, and they also serve as
 * translation keys.
 */
const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** A sheet to pick days on a calendar or by a preset, whole or from one time of day to another. */
@Component({
  selector: 'app-datetime-range-picker',
  templateUrl: './datetime-range-picker-component.html',
  styleUrl: './datetime-range-picker-component.css',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonRadio,
    IonRadioGroup,
    IonTitle,
    IonToolbar,
    RangeCalendarComponent,
    TranslatePipe,
  ],
})
export class DatetimeRangePickerComponent implements OnInit {
  private readonly modals = inject(ModalController);
  private readonly translate = inject(TranslateService);

  protected readonly icons = { clear: closeCircleOutline, close: closeOutline };

  readonly appliedFilters = input.required<DateFilterForm>();
  readonly showTodayOpt = input(true);
  readonly showYesterdayOpt = input(true);
  readonly showThisWeekOpt = input(false);
  readonly showLastSevenDaysOpt = input(true);
  readonly showLastThirtyDaysOpt = input(true);
  readonly showLastMonthOpt = input(true);
  readonly showThisMonthOpt = input(true);
  readonly showClearOpt = input(true);

  /**
   * The Record type demands an entry for each DatePreset, so a new preset doesn't compile until it
   * has a switch here.
   */
  private readonly offered: Readonly<Record<DatePreset, Signal<boolean>>> = {
    today: this.showTodayOpt,
    yesterday: this.showYesterdayOpt,
    thisWeek: this.showThisWeekOpt,
    lastSevenDays: this.showLastSevenDaysOpt,
    lastThirtyDays: this.showLastThirtyDaysOpt,
    lastMonth: this.showLastMonthOpt,
    thisMonth: this.showThisMonthOpt,
  };
  /**
   * The presets appear in the order of the keys in datePresets. Changing one of the show inputs
   * updates the list.
   */
  readonly presets = computed(() =>
    (Object.keys(datePresets) as DatePreset[])
      .filter((name) => this.offered[name]())
      .map((name) => ({ name, label: datePresets[name].label })),
  );

  readonly dateRange = signal<DateRange | undefined>(undefined);
  readonly isFullDay = signal(false);
  readonly selectedTimeRangeFrom = signal(MIDNIGHT);
  readonly selectedTimeRangeTo = signal(MIDNIGHT);
  /**
   * The times can only clash when both ends are on the same day. From 5:00 PM to 9:00 AM is
   * invalid within one day but fine from Monday to Tuesday. Equal times are accepted, so the two
   * midnights that the fields start with pass.
   */
  readonly isInvalidTime = computed(() => {
    const range = this.dateRange();
    if (!range || !isSameDay(range.from, range.to)) return false;
    return timeOfDay(this.selectedTimeRangeFrom()) > timeOfDay(this.selectedTimeRangeTo());
  });
  /**
   * With a range this gives a text such as "Apply: Jan 5, 2025 to Jan 7, 2025", in the user's
   * language. The times are left out, and without a range only the first word remains.
   */
  readonly applyText = computed(() => {
    const range = this.dateRange();
    const apply = this.text('Apply');
    return range
      ? `${apply}: ${this.dateText(range.from)} ${this.text('to')} ${this.dateText(range.to)}`
      : apply;
  });

  private isClockOpen = false;

  /**
   * The form is read here and not in the constructor, because a required input has no value until
   * Angular has set it.
   */
  ngOnInit(): void {
    const { dateInstance, timeSelectionType } = this.appliedFilters();
    const range = dateInstance().value();
    // This comes before the early return, so the choice between whole days and times is taken over
    // even when the form has no range.
    this.isFullDay.set(timeSelectionType?.().value() ?? false);
    if (!range) return;
    // The days are cut back to midnight because the times are kept apart. A range that starts on 5
    // March at 14:30 becomes 5 March at midnight here, and the half past two goes into the signal
    // on the next line.
    this.dateRange.set({ from: startOfDay(range.from), to: startOfDay(range.to) });
    this.selectedTimeRangeFrom.set(timeText(range.from));
    this.selectedTimeRangeTo.set(timeText(range.to));
  }

  setCalendarDate(preset: DatePreset | 'clear'): void {
    this.dateRange.set(preset === 'clear' ? undefined : presetRange(preset, new Date()));
    this.nameRange(preset === 'clear' ? '' : datePresets[preset].label);
  }

  /**
   * A range from the calendar belongs to no preset, so the label of an earlier preset is emptied.
   * Otherwise the opener would show a name that no longer fits the days.
   */
  onCalanderChange(range: DateRange): void {
    this.dateRange.set(range);
    this.nameRange('');
  }

  /**
   * Choosing whole days also resets both times, so a later switch back to times starts from
   * midnight and not from the old values.
   */
  onSelectedTime(mode: 'full' | 'specific'): void {
    this.isFullDay.set(mode === 'full');
    if (mode === 'specific') return;
    this.selectedTimeRangeFrom.set(MIDNIGHT);
    this.selectedTimeRangeTo.set(MIDNIGHT);
  }

  /**
   * The caller passes the signal of the field that was tapped, so one method serves both the start
   * and the end time.
   */
  async pickTime(time: WritableSignal<string>): Promise<void> {
    // A second tap arrives before the clock covers the field.
    if (this.isClockOpen) return;
    // The flag has to be set before the first await. Otherwise a second tap could get past the
    // check while the clock is still being created.
    this.isClockOpen = true;
    const clock = await this.modals.create({
      component: ClockTimePickerComponent,
      componentProps: { time: time() },
      cssClass: 'clock-modal',
      htmlAttributes: { 'aria-label': this.text('Select time') },
    });
    await clock.present();
    const { data } = await clock.onWillDismiss<string>();
    this.isClockOpen = false;
    // If the clock closes without a time, data is empty and the field keeps the time it had.
    if (data) time.set(data);
  }

  /** In the user's language. */
  shownTime(time: string): string {
    // The translation is for display only. The signals keep the English AM or PM.
    return time.replace(/[AP]M/, (half) => this.text(half));
  }

  apply(): Promise<boolean> {
    const result: DateTimeRangeResult = {
      date: this.interval(),
      selectionType: this.isFullDay(),
      dateSelectionType: this.appliedFilters().dateSelectionType().value(),
    };
    return this.modals.dismiss(result);
  }

  /**
   * Closing without a result differs from applying a cleared range, which still sends a result,
   * only with no date in it.
   */
  dismiss(): Promise<boolean> {
    return this.modals.dismiss();
  }

  /**
   * Whole days end one millisecond before the next midnight, at 86,399,999 ms or 23:59:59.999, so
   * the last day is included. Otherwise each end gets its own time: 9:00 AM and 5:00 PM on 3 and 4
   * March give 3 March 09:00 to 4 March 17:00.
   */
  private interval(): DateRange | undefined {
    const range = this.dateRange();
    if (!range) return undefined;
    if (this.isFullDay()) return { from: startOfDay(range.from), to: startOfDay(range.to, DAY_MS - 1) };
    return {
      from: startOfDay(range.from, timeOfDay(this.selectedTimeRangeFrom())),
      to: startOfDay(range.to, timeOfDay(this.selectedTimeRangeTo())),
    };
  }

  private nameRange(label: string): void {
    this.appliedFilters().dateSelectionType().value.set(label);
  }

  private dateText(date: Date): string {
    return `${this.text(months[date.getMonth()] ?? '')} ${date.getDate()}, ${date.getFullYear()}`;
  }

  /**
   * A key without a translation comes back unchanged, so the English words in this class double as
   * the fallback text.
   */
  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
