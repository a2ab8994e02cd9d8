import { DatePipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Shows a date and a time, such as "31-12-2026 - 4:05 PM". In Arabic, the parts are arranged from right to left. */
@Component({
  selector: 'app-day-time',
  template: `
    <bdi>{{ at() | date }}</bdi> - <bdi>{{ at() | date: 'h:mm' }}</bdi>
    {{ at() | date: 'a' | translate }}
  `,
  imports: [DatePipe, TranslatePipe],
})
export class DayTimeComponent {
  readonly at = input.required<string | number | Date | null | undefined>();
}
