import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { OnlineOfflineService } from '../core/connection/online-offline-service';

/**
 * Shown when a search has found nothing. Offers to create a product or a customer with the name that the user has
 * searched for.
 */
@Component({
  selector: 'app-no-result',
  template: `
    <ion-icon [icon]="icon" aria-hidden="true" />
    <p class="heading">{{ 'No result found' | translate }}</p>
    @if (isOffered()) {
      <p>{{ texts().question | translate }}</p>
      <ion-button id="add-searched" fill="outline" (click)="added.emit()">
        <span>
          {{ 'Add' | translate }}&nbsp;<bdi>{{ name() }}</bdi
          >&nbsp;{{ texts().asNew | translate }}
        </span>
      </ion-button>
    } @else {
      <p>{{ 'Please connect to the internet to add a new customer' | translate }}</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: var(--till-space-3);
      padding: var(--till-space-6) var(--till-space-5);
      color: var(--till-text-muted);
      text-align: center;
    }
    ion-icon {
      color: var(--till-control-line);
      font-size: 3rem;
    }
    p {
      margin: 0;
    }
    .heading {
      color: var(--till-text);
      font-weight: 600;
    }
    ion-button {
      max-inline-size: 100%;
      font-weight: 400;
      white-space: normal;
    }
    ion-button span {
      line-height: 1.3;
    }
    bdi {
      font-weight: 700;
      overflow-wrap: anywhere;
    }
  `,
  host: { role: 'status' },
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class NoResultComponent {
  private readonly isOnline = inject(OnlineOfflineService).online;
  protected readonly icon = searchOutline;

  /** The text that the user has searched for. */
  readonly name = input.required<string>();
  readonly kind = input<'product' | 'customer'>('product');
  readonly added = output();

  protected readonly texts = computed(() =>
    this.kind() === 'product'
      ? { question: 'Want to add this product?', asNew: 'as new product' }
      : { question: 'Want to add this customer?', asNew: 'as new customer' },
  );
  /**
   * Whether to show the "Add" button. While the app is offline, neither customers nor products can be added. The button
   * for customers is then hidden. The button for products stays, but only shows a message that explains the problem.
   */
  protected readonly isOffered = computed(() => this.kind() === 'product' || this.isOnline());
}
