/*
 * Shows the name of the customer it is given, beside a button for removing that customer. A tap on
 * the button changes nothing here: the component only emits `removed`, and the name stays until
 * the parent passes `null`.
 */
import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline, personOutline } from 'ionicons/icons';
import type { Customer } from '../customers/customer';

/** Who the sale is for, as chosen on the sell screen. */
@Component({
  selector: 'app-paid-customer',
  template: `
    @if (customer(); as customer) {
      <ion-icon [icon]="icons.customer" aria-hidden="true" />
      <span
        ><bdi>{{ customer.name }}</bdi></span
      >
      <ion-button
        id="remove-customer"
        class="icon-button"
        fill="clear"
        color="medium"
        [attr.aria-label]="'Remove the customer' | translate"
        (click)="removed.emit()"
      >
        <ion-icon slot="icon-only" [icon]="icons.remove" aria-hidden="true" />
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--till-space-2);
    }
    span {
      flex: 1;
      overflow: hidden;
      font-weight: 600;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class PaidCustomerComponent {
  protected readonly icons = { customer: personOutline, remove: closeOutline };

  /**
   * The parent has to bind this input even when no customer is chosen. For `null`, the template
   * renders neither the name nor the button.
   */
  readonly customer = input.required<Customer | null>();
  /**
   * Emits no value, because the parent already knows which customer it passed in.
   */
  readonly removed = output();
}
