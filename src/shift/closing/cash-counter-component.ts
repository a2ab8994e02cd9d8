import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../components/numbers/amount-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { CashCountComponent } from '../opening/cash-count-component';
import type { CashTotal } from '../opening/cash-total';

/**
 * A dialog in which the cashier counts the cash before closing a register. Every change also updates the amount on the
 * page behind the dialog, so the amount is kept no matter how the cashier closes the dialog.
 */
@Component({
  selector: 'app-cash-counter',
  template: `
    <app-overlay-frame [heading]="'Cash counter' | translate">
      <app-cash-count [counts]="cash().counts()" (countsChange)="cash().count($event)" />
      <ion-button mainAction id="addCash" size="large" (click)="overlay.close()">
        {{ 'Add cash' | translate }}&nbsp;<app-amount [value]="cash().amount() ?? 0" />
      </ion-button>
    </app-overlay-frame>
  `,
  imports: [AmountComponent, CashCountComponent, IonButton, OverlayFrameComponent, TranslatePipe],
})
export class CashCounterComponent {
  protected readonly overlay = inject(OverlayRef);

  readonly cash = input.required<CashTotal>();
}
