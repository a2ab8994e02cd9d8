/*
 * Wraps the browser's own date input in a label and keeps its text in the two-way `value`. Picking
 * a day writes to `value`, and the clear button, shown only while `value` isn't empty, sets it to
 * an empty text. That button sits inside the label, so its click cancels the default action, which
 * could pass the click on to the input and open the calendar.
 */
import { Component, input, model } from '@angular/core';
import { ClearButtonComponent } from './clear-button-component';

/** A day, written "2024-03-05", or an empty text. A tap anywhere opens the device’s calendar. */
@Component({
  selector: 'app-date-field',
  template: `
    <label>
      <span>{{ label() }}</span>
      <input
        #date
        type="date"
        [id]="inputId()"
        [min]="min()"
        [value]="value()"
        (click)="date.showPicker()"
        (input)="value.set(date.value)"
      />
      @if (value()) {
        <app-clear-button (click)="$event.preventDefault(); value.set('')" />
      }
    </label>
  `,
  styles: `
    label {
      display: flex;
      align-items: center;
      box-sizing: border-box;
      min-block-size: 3.5rem;
      padding-inline: var(--till-space-4) var(--till-space-2);
      border: 1px solid var(--till-control-line);
      border-radius: var(--till-radius-sm);
    }
    span {
      flex: 1;
      color: var(--till-text-muted);
    }
    input {
      min-block-size: var(--till-touch);
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
    }
  `,
  imports: [ClearButtonComponent],
})
export class DateFieldComponent {
  /** translated */
  readonly label = input.required<string>();
  /**
   * Becomes the `id` of the native input, so it must be unique on the page.
   */
  readonly inputId = input.required<string>();
  /** the first day that can be picked */
  readonly min = input('');
  readonly value = model.required<string>();
}
