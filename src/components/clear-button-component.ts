import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle } from 'ionicons/icons';

/** A button inside a field that clears the field. The parent component has to listen for its `click` event. */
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
