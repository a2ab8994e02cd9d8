/*
 * Shows a register's status as translated text, and also puts the untranslated value into the
 * host's `data-status` attribute, which stays the same in every language.
 */
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { RegisterStatus } from '../core/app-enums';

/** "Opened", "Closed" or "Inactive" as a coloured tag. */
@Component({
  selector: 'app-register-status',
  template: '{{ status() | translate }}',
  styleUrl: './register-status-component.css',
  imports: [TranslatePipe],
  host: { '[attr.data-status]': 'status()' },
})
export class RegisterStatusComponent {
  readonly status = input.required<RegisterStatus>();
}
