import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, removeOutline } from 'ionicons/icons';
import { PrecisionMath } from '../../core/money/precision-math';
import { NumberInput } from './number-input';
import { countNotation, quantityNotation } from './number-notation';

/** A quantity to type, or to change by one. */
@Component({
  selector: 'app-quantity-stepper',
  templateUrl: './quantity-stepper-component.html',
  styleUrl: './quantity-stepper-component.css',
  imports: [IonIcon, NumberInput, TranslatePipe],
})
export class QuantityStepperComponent {
  /** `null` while the field is empty. */
  readonly value = model<number | null>(null);
  /** For screen readers; without one, a `<label>` for `inputId` names the field. */
  readonly label = input<string>();
  readonly inputId = input<string>();
  /** Only whole pieces. */
  readonly whole = input(false, { transform: booleanAttribute });
  /** Nothing can be typed. */
  readonly stepOnly = input(false, { transform: booleanAttribute });
  /** How far the buttons go. What is typed beyond it is the screen's to judge. */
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
