/*
 * Derives the state of one register's row from the register itself and from a `RegisterChoice`
 * that several rows can share. The class keeps no copy of that state: its computed signals look up
 * the register's own ID in the choice, so a tap or a refusal shows up in the matching row.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline, chevronForwardOutline, closeOutline } from 'ionicons/icons';
import { RegisterStatus } from '../../core/app-enums';
import type { Register } from '../../registers/register-types';
import type { RegisterChoice } from './register-choice';
import { RegisterStatusComponent } from './register-status-component';

@Component({
  selector: 'app-register-row',
  templateUrl: './register-row-component.html',
  styleUrl: './register-row-component.css',
  imports: [IonButton, IonIcon, IonSpinner, RegisterStatusComponent, TranslatePipe],
})
export class RegisterRowComponent {
  readonly register = input.required<Register>();
  readonly choice = input.required<RegisterChoice>();
  readonly isOwn = input(false);

  readonly chosen = output();

  protected readonly icons = {
    close: closeOutline,
    error: alertCircleOutline,
    forward: chevronForwardOutline,
  };

  readonly isInactive = computed(() => this.register().status === RegisterStatus.INACTIVE);
  readonly isBusy = computed(() => this.choice().busyRegisterId() === this.register().id);
  /**
   * `undefined` if the map has no entry for this register, which is also the case after
   * `removeErr`.
   */
  readonly refusal = computed(() => this.choice().refusals().get(this.register().id));

  removeErr(): void {
    this.choice().setRefusal(this.register().id, undefined);
  }
}
