/*
 * Shows the figures that the parent passes in and reports clicks back to it, without calculating
 * or opening anything itself. The number of products decides what the summary button shows and
 * whether it can be pressed. The return button appears only on request and has its own flag for
 * being disabled.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { documentTextOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { CountedPipe } from '../../core/text/counted';

/** The bar at the bottom of the return page, with the number of chosen products, the refund and the buttons. */
@Component({
  selector: 'app-summary-return-footer',
  template: `
    <div class="bar">
      <ion-button
        id="return-summary-btn"
        fill="outline"
        size="large"
        [disabled]="productLength() === 0"
        (click)="proceedReturnSummary.emit()"
      >
        <ion-icon slot="start" [icon]="icons.summary" aria-hidden="true" />
        @if (productLength(); as count) {
          <span class="figures">
            <span class="count">{{ count | counted: 'Item' : 'itm_s' }}</span>
            <span class="dash"> - </span>
            <app-amount [value]="total()" />
          </span>
        } @else {
          {{ 'Return Summary' | translate }}
        }
      </ion-button>
      @if (showReturnButton()) {
        <ion-button
          id="return-btn"
          size="large"
          [color]="returnDisableFlag() ? 'medium' : 'primary'"
          [disabled]="returnDisableFlag()"
          (click)="proceedReturn.emit()"
        >
          {{ 'Return' | translate }}
        </ion-button>
      }
    </div>
  `,
  styleUrl: '../../components/products/summary-pay-footer-component.css',
  imports: [AmountComponent, CountedPipe, IonButton, IonIcon, TranslatePipe],
})
export class SummaryReturnFooter {
  /**
   * A template can only reach members of its class, so the imported icon is exposed here.
   */
  protected readonly icons = { summary: documentTextOutline };

  readonly productLength = input.required<number>();
  readonly total = input.required<number>();
  readonly showReturnButton = input(false, { transform: booleanAttribute });
  /**
   * This flag alone blocks the return button. `productLength` has no influence on it, so the
   * parent must take an empty choice into account.
   */
  readonly returnDisableFlag = input(false, { transform: booleanAttribute });

  readonly proceedReturnSummary = output();
  readonly proceedReturn = output();
}
