/*
 * Shows an alert with the names held in StartedAdds and takes it away when that list is empty. The
 * component keeps no list of its own: the template reads the `missed` signal, and the close button
 * calls `forgetMissed` on the same service, so the alert disappears through the shared state.
 * Names are tracked by `name`, and each sits in a `bdi` so that a right-to-left name doesn't
 * reorder the text around it.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import { StartedAdds } from '../sale/cart/adding/started-adds';

/** Names the goods that didn't get into the cart until it is closed: whoever scans on looks elsewhere. */
@Component({
  selector: 'app-missed-goods',
  template: `
    @if (started.missed().length > 0) {
      <div role="alert">
        <p>
          {{ 'Not in the cart' | translate }}:
          @for (goods of started.missed(); track goods.name) {
            <bdi>{{ goods.name }}</bdi>
          }
        </p>
        <ion-button
          class="icon-button"
          fill="clear"
          color="danger"
          [attr.aria-label]="'Close' | translate"
          (click)="started.forgetMissed()"
        >
          <ion-icon slot="icon-only" [icon]="closeIcon" aria-hidden="true" />
        </ion-button>
      </div>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: start;
      padding-inline-start: var(--till-space-4);
      background: var(--till-danger-soft);
      color: var(--till-danger);
    }
    p {
      flex: 1;
      min-inline-size: 0;
      max-block-size: 6rem;
      margin: 0;
      padding-block: var(--till-space-2);
      overflow-y: auto;
      line-height: 1.75;
    }
    bdi {
      margin-inline: var(--till-space-1);
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class MissedGoodsComponent {
  protected readonly started = inject(StartedAdds);
  /**
   * The template can only reach members of the class, so the imported icon needs a field.
   */
  protected readonly closeIcon = closeOutline;
}
