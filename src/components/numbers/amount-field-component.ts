import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NumberField } from './number-field';
import { NumberInput } from './number-input';
import { amountNotation } from './number-notation';

/** Asks for an amount of money. A button for it, such as "Clear", is its content. */
@Component({
  selector: 'app-amount-field',
  templateUrl: './number-field.html',
  styleUrl: './number-field.css',
  imports: [NumberInput, TranslatePipe],
})
export class AmountFieldComponent extends NumberField {
  readonly notation = amountNotation;
  override readonly unit = 'SAR';
}
