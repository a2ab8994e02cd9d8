/*
 * Looks up the badge's tone by the register's status and passes the same status text to the
 * translate pipe as its key.
 */
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BadgeComponent } from '../../components/badge-component';
import type { Tone } from '../../components/tone';
import type { RegisterStatus } from '../../core/app-enums';

/** Shows the status of a register ("Opened", "Closed" or "Inactive") as a coloured badge. */
@Component({
  selector: 'app-register-status',
  template: '<app-badge [tone]="tones[status()]">{{ status() | translate }}</app-badge>',
  styles: ':host { flex: none; }',
  imports: [BadgeComponent, TranslatePipe],
})
export class RegisterStatusComponent {
  readonly status = input.required<RegisterStatus>();

  /**
   * The `Record` type demands a tone for each status, so a new `RegisterStatus` value doesn't
   * compile until it gets one.
   */
  protected readonly tones: Readonly<Record<RegisterStatus, Tone>> = {
    Opened: 'accent',
    Closed: 'danger',
    Inactive: 'neutral',
  };
}
