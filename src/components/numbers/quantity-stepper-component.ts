import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, removeOutline } from 'ionicons/icons';
import { PrecisionMath } from '../../core/money/precision-math';
import { NumberInput } from './number-input';
import { countNotation, quantityNotation } from './number-notation';

/** A field for a quantity, with buttons that change the quantity by one. */
@Component({
  selector: 'app-quantity-stepper',
  templateUrl: './quantity-stepper-component.html',
  styleUrl: './quantity-stepper-component.css',
  imports: [IonIcon, NumberInput, TranslatePipe],
})
export class QuantityStepperComponent {
  /** `null` while the field is empty. */
  readonly value = model<number | null>(null);
  /**
   * The name that screen readers read for the field. Leave this out if the parent component connects a `<label>` to the
   * field through `inputId`.
   */
  readonly label = input<string>();
  readonly inputId = input<string>();
  /** Whether the quantity has to be a whole number. */
  readonly whole = input(false, { transform: booleanAttribute });
  /** Whether the quantity can only be changed with the buttons. */
  readonly stepOnly = input(false, { transform: booleanAttribute });
  /**
   * The lowest and the highest quantity that the buttons can set. The user can still type a number outside these
   * limits, so the parent component has to check the number.
   */
  readonly min = input(0);
  readonly max = input(Infinity);
  readonly disabled = input(false, { transform: booleanAttribute });

  protected readonly icons = { less: removeOutline, more: addOutline };
  protected readonly notation = computed(() => (this.whole() ? countNotation : quantityNotation));
  protected readonly count = computed(() => this.value() ?? 0);

  step(by: 1 | -1): void {
    const next = PrecisionMath.add(this.count(), by);
    this.value.set(Math.min(Math.max(next, this.min()), this.max()));
  }
}
