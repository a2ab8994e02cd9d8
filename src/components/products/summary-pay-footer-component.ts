import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { documentTextOutline } from 'ionicons/icons';
import { LayoutType } from '../../core/app-enums';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { CountedPipe } from '../../core/text/counted';
import { AmountComponent } from '../numbers/amount-component';

/**
 * A bar with a summary button and a button for the next step, such as "Pay". The summary button shows the number of
 * items and their total.
 */
@Component({
  selector: 'app-summary-pay-footer',
  templateUrl: './summary-pay-footer-component.html',
  styleUrl: './summary-pay-footer-component.css',
  imports: [AmountComponent, CountedPipe, IonButton, IonIcon, TranslatePipe],
  host: { '[class.classic]': 'isClassic' },
})
export class SummaryPayFooterComponent {
  readonly productLength = input<number>();
  readonly total = input<number | string>();
  /**
   * Enables the buttons "Summary" and "Pay". Set this to `true` as soon as the cashier adds the first product, even if
   * the product isn't in the cart yet.
   */
  readonly hasProducts = input(false, { transform: booleanAttribute });
  readonly showSummaryButton = input(false, { transform: booleanAttribute });
  readonly showPayButton = input(false, { transform: booleanAttribute });
  readonly showAddOrderButton = input(false, { transform: booleanAttribute });
  readonly disableSummaryButton = input(false, { transform: booleanAttribute });
  readonly disablePayButton = input(false, { transform: booleanAttribute });
  readonly addCartDisableFlag = input(false, { transform: booleanAttribute });
  /** Whether the user is choosing units by their serial numbers. The whole footer is then hidden. */
  readonly isSerial = input(false, { transform: booleanAttribute });

  /** Emits when the user taps "Pay" or "Add to Order". */
  readonly proceedPayment = output();
  readonly proceedSummary = output();

  protected readonly icons = { summary: documentTextOutline };
  protected readonly isClassic = inject(StorageService).getItem(LocalKey.layoutType) === LayoutType.CLASSIC;

  protected readonly isEmpty = computed(() => this.productLength() === 0);
  protected readonly isOff = computed(() => this.isEmpty() && !this.hasProducts());
  protected readonly amount = computed(() => Number(this.total() ?? 0));
}
