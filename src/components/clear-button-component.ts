import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle } from 'ionicons/icons';

/** Empties the field that it stands in. Whoever places it listens for its `click`. */
@Component({
  selector: 'app-clear-button',
  template: `
    <button type="button" tabindex="-1" [attr.aria-label]="'Clear' | translate">
      <ion-icon [icon]="icon" aria-hidden="true" />
    </button>
  `,
  styles: `
    button {
      display: grid;
      place-items: center;
      inline-size: var(--till-touch);
      block-size: var(--till-touch);
      padding: 0;
      border: 0;
      background: none;
      color: var(--till-text-muted);
      font-size: 1.25rem;
      cursor: pointer;
    }
  `,
  imports: [IonIcon, TranslatePipe],
})
export class ClearButtonComponent {
  protected readonly icon = closeCircle;
}
