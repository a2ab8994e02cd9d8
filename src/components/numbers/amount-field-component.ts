import { booleanAttribute, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NumberField } from './number-field';
import { NumberInput } from './number-input';
import { amountNotation, quantityNotation } from './number-notation';

/** Asks for an amount of money, or for a part of one in percent. A button for it, such as "Clear", is its content. */
@Component({
  selector: 'app-amount-field',
  templateUrl: './number-field.html',
  styleUrl: './number-field.css',
  imports: [NumberInput, TranslatePipe],
})
export class AmountFieldComponent extends NumberField {
  readonly percent = input(false, { transform: booleanAttribute });

  get notation() {
    return this.percent() ? quantityNotation : amountNotation;
  }

  get unit() {
    return this.percent() ? '%' : 'SAR';
  }
}
