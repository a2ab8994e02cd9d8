import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline, chevronForwardOutline, closeOutline } from 'ionicons/icons';
import { RegisterStatusComponent } from './register-status-component';
import type { Register } from './register-types';

/** A register to choose from a list. */
@Component({
  selector: 'app-register-row',
  templateUrl: './register-row-component.html',
  styleUrl: './register-row-component.css',
  imports: [IonButton, IonIcon, IonSpinner, RegisterStatusComponent, TranslatePipe],
})
export class RegisterRowComponent {
  readonly register = input.required<Register>();
  readonly isOwn = input(false);
  readonly disabled = input(false);
  /** It was chosen and is being looked up. */
  readonly busy = input(false);
  /** It was chosen, but somebody else has opened it. */
  readonly showError = input(false);

  readonly chosen = output();
  readonly errorClosed = output();

  protected readonly icons = {
    close: closeOutline,
    error: alertCircleOutline,
    forward: chevronForwardOutline,
  };
}
