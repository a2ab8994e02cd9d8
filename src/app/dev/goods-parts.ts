import { Component, signal } from '@angular/core';
import { AmountComponent } from '../../components/amount-component';
import { AmountFieldComponent } from '../../components/amount-field-component';
import { QuantityFieldComponent } from '../../components/quantity-field-component';
import { QuantityStepperComponent } from '../../components/quantity-stepper-component';

/** Amounts, fields, tiles, cart lines and totals, each by itself. */
@Component({
  selector: 'app-goods-parts',
  templateUrl: './goods-parts.html',
  styleUrl: './goods-parts.css',
  imports: [AmountComponent, AmountFieldComponent, QuantityFieldComponent, QuantityStepperComponent],
})
export class GoodsParts {
  readonly amounts = [0, 12.5, -1234.5, 1234567.891];
  readonly sizes = ['sm', 'md', 'lg'] as const;

  readonly amount = signal<number | null>(0);
  readonly quantity = signal<number | null>(1);
}
