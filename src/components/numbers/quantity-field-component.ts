import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NumberField } from './number-field';
import { NumberInput } from './number-input';
import { quantityNotation } from './number-notation';

/** Asks how many, or how much of what is weighed. A unit or a button is its content. */
@Component({
  selector: 'app-quantity-field',
  templateUrl: './number-field.html',
  styleUrl: './number-field.css',
  imports: [NumberInput, TranslatePipe],
})
export class QuantityFieldComponent extends NumberField {
  readonly notation = quantityNotation;
  readonly unit = '';
}
