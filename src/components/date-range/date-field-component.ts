import { DatePipe } from '@angular/common';
import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { calendarOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../clear-button-component';

/**
 * A date field. Its value is a string such as "2024-03-05", or an empty string. In some languages, the browser's own
 * date field shows the month first. This component makes that field invisible and always shows the day first. A tap
 * anywhere on the component opens the date picker of the device.
 */
@Component({
  selector: 'app-date-field',
  template: `
    <label>
      <span class="label">{{ label() }}</span>
      <bdi dir="ltr">{{ value() | date }}</bdi>
      <input
        #date
        type="date"
        [id]="inputId()"
        [min]="min()"
        [max]="max()"
        [value]="value()"
        (click)="date.showPicker()"
        (keydown)="openFor($event, date)"
        (input)="value.set(date.value)"
      />
      @if (value()) {
        <app-clear-button (click)="$event.preventDefault(); value.set('')" />
      } @else {
        <ion-icon [icon]="icon" aria-hidden="true" />
      }
    </label>
  `,
  styles: `
    label {
      position: relative;
      display: flex;
      align-items: center;
      box-sizing: border-box;
      min-block-size: 3.5rem;
      padding-inline: var(--till-space-4) var(--till-space-2);
      border: 1px solid var(--till-control-line);
      border-radius: var(--till-radius-sm);
    }
    label:has(input:focus-visible) {
      outline: var(--till-focus-ring);
    }
    .label {
      flex: 1;
      color: var(--till-text-muted);
    }
    input {
      position: absolute;
      inset: 0;
      inline-size: 100%;
      block-size: 100%;
      opacity: 0;
    }
    app-clear-button {
      z-index: 1;
    }
    ion-icon {
      inline-size: 1.25rem;
      block-size: 1.25rem;
      padding-inline: var(--till-space-2);
      color: var(--till-text-muted);
    }
  `,
  imports: [ClearButtonComponent, DatePipe, IonIcon],
})
export class DateFieldComponent {
  protected readonly icon = calendarOutline;

  /** The label, already translated. */
  readonly label = input.required<string>();
  readonly inputId = input.required<string>();
  /** The first date that the user can choose, such as "2024-03-05". Empty if there is no limit. */
  readonly min = input('');
  /** The last date that the user can choose, such as "2030-01-31". */
  readonly max = input('');
  readonly value = model.required<string>();

  /**
   * Opens the date picker when the user presses a key that would change the date, instead of letting the user type the
   * date. The browser's date field is invisible, so the user couldn't see a typed date. All other keys, such as Tab or
   * F5, work as usual.
   */
  protected openFor(event: KeyboardEvent, field: HTMLInputElement): void {
    const isShortcut = event.ctrlKey || event.altKey || event.metaKey;
    const changesDate = event.key.length === 1 || /^(Enter|Backspace|Delete|Arrow)/.test(event.key);
    if (isShortcut || !changesDate) return;
    event.preventDefault();
    field.showPicker();
  }
}
