import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  type Signal,
  signal,
  viewChild,
  type WritableSignal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { closeCircleOutline } from 'ionicons/icons';
import { injectText } from '../../core/text/inject-text';
import { ChoiceRowComponent } from '../choice-row-component';
import { OverlayFrameComponent } from '../overlays/overlay-frame-component';
import { OverlayRef } from '../overlays/overlay-ref';
import { OverlayService } from '../overlays/overlay-service';
import { ClockTimePickerComponent } from './clock-time-picker-component';
import {
  type DatePreset,
  datePresets,
  type DateRange,
  endOfTime,
  FIRST_MINUTE,
  isSameDay,
  LAST_MINUTE,
  presetRange,
  startOfDay,
  timeOfDay,
  timeText,
} from './date-range';
import { RangeCalendarComponent } from './range-calendar-component';

/**
 * The range that the date picker shows when it opens. Each property has the shape of an Angular form field, so that a
 * form can be passed directly.
 */
export interface DateFilterForm {
  readonly dateInstance: () => { readonly value: Signal<DateRange | null> };
  /**
   * Returns an object whose `value` is the label of the chosen preset, such as "Today". The label is empty if the user
   * chose the days on the calendar.
   */
  readonly dateSelectionType: () => { readonly value: Signal<string> };
  /**
   * Whether the range covers whole days. If this is `false`, which is the default, the range starts and ends at certain
   * times, such as 8:00 and 17:00.
   */
  readonly timeSelectionType?: () => { readonly value: Signal<boolean> };
}

/** The result of the date picker when the user taps "Apply". */
export interface DateTimeRangeResult {
  /** Missing if the user has cleared the range. */
  readonly date?: DateRange;
  /** `true` if the range covers whole days, and `false` if it starts and ends at a time of day. */
  readonly selectionType: boolean;
  readonly dateSelectionType: string;
}

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/**
 * A sheet in which the user chooses a range of days, either on a calendar or with a preset such as "Last 7 days". The
 * user can also choose the time of day at which the range starts and ends.
 */
@Component({
  selector: 'app-datetime-range-picker',
  templateUrl: './datetime-range-picker-component.html',
  styleUrl: './datetime-range-picker-component.css',
  imports: [
    ChoiceRowComponent,
    IonButton,
    IonIcon,
    IonRadio,
    IonRadioGroup,
    OverlayFrameComponent,
    RangeCalendarComponent,
    TranslatePipe,
  ],
})
export class DatetimeRangePickerComponent implements OnInit {
  readonly overlay = inject<OverlayRef<DateTimeRangeResult>>(OverlayRef);
  private readonly overlays = inject(OverlayService);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();
  private readonly injector = inject(Injector);
  private readonly times = viewChild<ElementRef<HTMLElement>>('times');

  protected readonly icons = { clear: closeCircleOutline };

  readonly appliedFilters = input.required<DateFilterForm>();
  readonly showTodayOpt = input(true);
  readonly showYesterdayOpt = input(true);
  readonly showThisWeekOpt = input(false);
  readonly showLastSevenDaysOpt = input(true);
  readonly showLastThirtyDaysOpt = input(true);
  readonly showLastMonthOpt = input(true);
  readonly showThisMonthOpt = input(true);
  readonly showClearOpt = input(true);

  private readonly offered: Readonly<Record<DatePreset, Signal<boolean>>> = {
    today: this.showTodayOpt,
    yesterday: this.showYesterdayOpt,
    thisWeek: this.showThisWeekOpt,
    lastSevenDays: this.showLastSevenDaysOpt,
    lastThirtyDays: this.showLastThirtyDaysOpt,
    lastMonth: this.showLastMonthOpt,
    thisMonth: this.showThisMonthOpt,
  };
  readonly presets = computed(() =>
    (Object.keys(datePresets) as DatePreset[])
      .filter((name) => this.offered[name]())
      .map((name) => ({ value: name, label: this.text(datePresets[name].label) })),
  );

  /**
   * The label of the preset that is currently chosen, such as "Today". The caller receives this label only when the
   * user taps "Apply".
   */
  private readonly presetLabel = linkedSignal(() => this.appliedFilters().dateSelectionType().value());
  /** The chosen preset, or `undefined` if the user has chosen the days on the calendar. */
  readonly preset = computed(() => {
    const label = this.presetLabel();
    return this.presets().find(({ value }) => datePresets[value].label === label)?.value;
  });

  readonly dateRange = signal<DateRange | undefined>(undefined);
  readonly isFullDay = signal(false);
  readonly selectedTimeRangeFrom = signal<string>(FIRST_MINUTE);
  readonly selectedTimeRangeTo = signal<string>(LAST_MINUTE);
  readonly isInvalidTime = computed(() => {
    const range = this.dateRange();
    if (!range || !isSameDay(range.from, range.to)) return false;
    return timeOfDay(this.selectedTimeRangeFrom()) >= endOfTime(this.selectedTimeRangeTo());
  });
  readonly applyText = computed(() => {
    const range = this.dateRange();
    const apply = this.text('Apply');
    return range
      ? `${apply}: ${this.dateText(range.from)} ${this.text('to')} ${this.dateText(range.to)}`
      : apply;
  });

  ngOnInit(): void {
    const { dateInstance, timeSelectionType } = this.appliedFilters();
    const range = dateInstance().value();
    this.isFullDay.set(timeSelectionType?.().value() ?? false);
    if (!range) return;
    this.dateRange.set({ from: startOfDay(range.from), to: startOfDay(range.to) });
    if (this.isFullDay()) return;
    this.selectedTimeRangeFrom.set(timeText(range.from));
    // If the range consists of whole days, its end may be stored as midnight at the beginning of the last day. The
    // whole last day belongs to the range, so show 11:59 PM instead.
    const endsAtMidnight = range.to.getTime() === startOfDay(range.to).getTime();
    this.selectedTimeRangeTo.set(endsAtMidnight ? LAST_MINUTE : timeText(range.to));
  }

  setCalendarDate(preset: DatePreset | 'clear'): void {
    this.dateRange.set(preset === 'clear' ? undefined : presetRange(preset, new Date()));
    this.presetLabel.set(preset === 'clear' ? '' : datePresets[preset].label);
  }

  onCalanderChange(range: DateRange): void {
    this.dateRange.set(range);
    this.presetLabel.set('');
  }

  onSelectedTime(mode: 'full' | 'specific'): void {
    this.isFullDay.set(mode === 'full');
    if (mode === 'full') {
      this.selectedTimeRangeFrom.set(FIRST_MINUTE);
      this.selectedTimeRangeTo.set(LAST_MINUTE);
    } else {
      this.showTimes();
    }
  }

  async pickTime(time: WritableSignal<string>): Promise<void> {
    const picked = await this.overlays.openSheet(ClockTimePickerComponent, { inputs: { time: time() } });
    if (picked) time.set(picked);
  }

  /** Translates the "AM" or "PM" in a time such as "5:30 PM". */
  shownTime(time: string): string {
    return time.replace(/[AP]M/, (half) => this.text(half));
  }

  apply(): Promise<void> {
    return this.overlay.close({
      date: this.interval(),
      selectionType: this.isFullDay(),
      dateSelectionType: this.presetLabel(),
    });
  }

  /**
   * Scrolls to the fields for the times of day. On a small screen, these fields would otherwise appear below the
   * visible part of the sheet.
   */
  private showTimes(): void {
    afterNextRender(() => this.times()?.nativeElement.scrollIntoView({ block: 'end', behavior: 'smooth' }), {
      injector: this.injector,
    });
  }

  private interval(): DateRange | undefined {
    const range = this.dateRange();
    if (!range) return undefined;
    return {
      from: startOfDay(range.from, timeOfDay(this.selectedTimeRangeFrom())),
      to: startOfDay(range.to, endOfTime(this.selectedTimeRangeTo())),
    };
  }

  private dateText(date: Date): string {
    const month = this.text(months[date.getMonth()] ?? '');
    const [day, year] = [date.getDate(), date.getFullYear()];
    return this.translate.getCurrentLang() === 'ar' ? `${day} ${month} ${year}` : `${month} ${day}, ${year}`;
  }
}
