/*
 * Shows the good news and a single button, and leaves the set-up itself to the code that opened
 * the dialog. `VelmoPayOnboardService.navigateSetupModal` opens it as a sheet and waits for its
 * result. A tap on the button closes it with `true`, and only a truthy result leads on to
 * `setUpTerminal`, so nothing is recorded or opened if the merchant leaves without tapping.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';

/**
 * A dialog that tells the merchant that "Velmo Pay" (card payments on the phone) is now available. Its result is `true`
 * if the user wants to set up the first phone as a card terminal now.
 */
@Component({
  selector: 'app-velmopay-setup-modal',
  template: `
    <app-overlay-frame [heading]="'Velmo Pay' | translate">
      <div class="ready">
        <ion-icon [icon]="icons.ready" aria-hidden="true" />
        <p class="title">{{ 'Congratulations, Your Velmo pay app is activated' | translate }}</p>
        <p>{{ 'Set up you account to start using it now' | translate }}</p>
      </div>
      <ion-button mainAction id="vsm-setup-btn" class="wide" size="large" (click)="overlay.close(true)">
        {{ 'Start Setup' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    .ready {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: var(--till-space-2);
      padding-block: var(--till-space-4);
      text-align: center;
    }
    p {
      margin: 0;
      color: var(--till-text-muted);
    }
    .title {
      color: var(--till-text);
      font-size: var(--till-text-lg);
      font-weight: 600;
    }
    ion-icon {
      padding: var(--till-space-3);
      border-radius: 50%;
      background: var(--till-success-soft);
      color: var(--till-success);
      font-size: 3.5rem;
    }
    .wide {
      flex: 1;
    }
  `,
  imports: [IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class VelmoPaySetupModalComponent {
  /**
   * Not private, because the template calls `close(true)` on it directly. Changing that value
   * would stop the set-up from starting, since the opener tests it.
   */
  readonly overlay = inject<OverlayRef<boolean>>(OverlayRef);
  /**
   * The template binds the imported icon itself rather than an icon name, so the icon needn't be
   * registered by name first.
   */
  protected readonly icons = { ready: checkmarkCircle };
}
