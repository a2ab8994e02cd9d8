import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { chevronBackOutline, chevronForwardOutline } from 'ionicons/icons';
import { type DateRange, isSameDay, startOfDay } from './date-range';

/**
 * A calendar that shows one month. The first tap chooses a single day. The second tap extends the choice to a range.
 */
@Component({
  selector: 'app-range-calendar',
  templateUrl: './range-calendar-component.html',
  styleUrl: './range-calendar-component.css',
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class RangeCalendarComponent {
  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly locale = `${inject(TranslateService).getCurrentLang() ?? 'en'}-u-ca-gregory-nu-latn`;

  protected readonly icons = { earlier: chevronBackOutline, later: chevronForwardOutline };

  readonly range = input<DateRange>();
  readonly rangeChange = output<DateRange>();

  /**
   * The only day that the user can reach with the Tab key. From there, the arrow keys move to other days. The calendar
   * shows the month of this day.
   */
  readonly activeDay = linkedSignal<DateRange | undefined, Date>({
    source: this.range,
    computation: (range, previous) => {
      // After a tap in this calendar, keep showing the month of the tapped day. Otherwise the calendar would jump to
      // the first day of the range, which may be in an earlier month.
      if (previous && (!range || range === this.ownRange)) return previous.value;
      return range?.from ?? startOfDay(new Date());
    },
  });

  readonly title = computed(() =>
    this.activeDay().toLocaleDateString(this.locale, { month: 'long', year: 'numeric' }),
  );
  readonly days = computed(() => {
    const [year, month] = [this.activeDay().getFullYear(), this.activeDay().getMonth()];
    const count = new Date(year, month + 1, 0).getDate();
    return Array.from({ length: count }, (_, index) => this.describe(new Date(year, month, index + 1)));
  });
  // August 1, 2027 is a Sunday, so the names start with Sunday.
  protected readonly weekdays = Array.from({ length: 7 }, (_, index) =>
    new Date(2027, 7, index + 1).toLocaleDateString(this.locale, { weekday: 'short' }),
  );

  private firstPick: Date | undefined;
  private ownRange: DateRange | undefined;

  constructor() {
    effect(() => {
      // If the range was changed outside the calendar, for example by a preset, the next tap starts a new range.
      if (this.range() !== this.ownRange) this.firstPick = undefined;
    });
  }

  pick(day: Date): void {
    const first = this.firstPick;
    this.activeDay.set(day);
    if (first) {
      this.firstPick = undefined;
      this.ownRange = day < first ? { from: day, to: first } : { from: first, to: day };
    } else {
      this.firstPick = day;
      this.ownRange = { from: day, to: day };
    }
    this.rangeChange.emit(this.ownRange);
  }

  showMonth(step: 1 | -1): void {
    const day = this.activeDay();
    const lastOfMonth = new Date(day.getFullYear(), day.getMonth() + step + 1, 0);
    const sameDay = Math.min(day.getDate(), lastOfMonth.getDate());
    this.activeDay.set(new Date(lastOfMonth.getFullYear(), lastOfMonth.getMonth(), sameDay));
  }

  onKey(event: KeyboardEvent): void {
    const towardsEnd = getComputedStyle(this.element).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const weekday = this.activeDay().getDay();
    const steps: Readonly<Record<string, number>> = {
      ArrowLeft: -1,
      ArrowRight: -1,
      [towardsEnd]: 1,
      ArrowUp: -7,
      ArrowDown: 7,
      Home: -weekday,
      End: 6 - weekday,
    };
    const step = steps[event.key];
    if (step !== undefined) {
      const day = this.activeDay();
      this.activeDay.set(new Date(day.getFullYear(), day.getMonth(), day.getDate() + step));
    } else if (event.key === 'PageUp' || event.key === 'PageDown') {
      this.showMonth(event.key === 'PageUp' ? -1 : 1);
    } else if (event.key === 'Enter') {
      // Choose `activeDay`, not the focused day. Right after an arrow key, the focus is still on the previous day.
      this.pick(this.activeDay());
    } else {
      return;
    }
    event.preventDefault();
    this.focusActiveDay();
  }

  private describe(date: Date) {
    const range = this.range();
    return {
      date,
      label: date.toLocaleDateString(this.locale, { dateStyle: 'full' }),
      isPicked: range !== undefined && date >= startOfDay(range.from) && date <= range.to,
      isFirst: range !== undefined && isSameDay(date, range.from),
      isLast: range !== undefined && isSameDay(date, range.to),
      isToday: isSameDay(date, new Date()),
      isActive: isSameDay(date, this.activeDay()),
    };
  }

  private focusActiveDay(): void {
    afterNextRender(() => this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus(), {
      injector: this.injector,
    });
  }
}
