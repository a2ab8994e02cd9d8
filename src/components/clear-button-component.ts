import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle } from '../core/first-icons';

/** A "Clear" button inside a field. When the user taps it, the parent component has to clear the field. */
@Component({
  selector: 'app-clear-button',
  template: `
    <ion-button
      class="icon-button"
      fill="clear"
      color="medium"
      tabindex="-1"
      [attr.aria-label]="'Clear' | translate"
    >
      <ion-icon slot="icon-only" [icon]="icon" aria-hidden="true" />
    </ion-button>
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class ClearButtonComponent {
  protected readonly icon = closeCircle;
}
