/*
 * Shows a count and its worth for each denomination. The counts live in the `counts` model shared
 * with the parent, and `groups` is derived from them again after each change.
 */
import { Component, computed, ElementRef, inject, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';
import { AmountFormatPipe } from '../../core/money/amount-format-pipe';
import {
  calculateValue,
  type CashDenomination,
  cashDenominations,
  type DenominationForm,
} from './cash-count';

/**
 * Splits the list in two, which requires all values below 1 to come last. With 5, 1 and 0.5, the
 * index is 2, so 1 belongs to the first group.
 */
const firstCoin = cashDenominations.findIndex(({ value }) => value < 1);

/**
 * A form for counting cash. The user enters how many there are of each note and coin, by typing the number or by
 * tapping "+".
 */
@Component({
  selector: 'app-cash-count',
  templateUrl: './cash-count-component.html',
  styleUrl: './cash-count-component.css',
  imports: [AmountFormatPipe, ClearButtonComponent, QuantityStepperComponent, TranslatePipe],
})
export class CashCountComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly counts = model.required<DenominationForm>();

  readonly groups = computed(() => {
    const rows = cashDenominations.map((denomination, index) => {
      // An empty text becomes `null`, but a typed "0" stays 0.
      const typed = this.counts()[denomination.label];
      const worth = calculateValue({ [denomination.label]: typed });
      return { denomination, index, count: typed ? Number(typed) : null, worth };
    });
    return [rows.slice(0, firstCoin), rows.slice(firstCoin)];
  });

  clearDenomitor(label: CashDenomination['label']): void {
    this.set(label, null);
  }

  /**
   * Creates a new object, because a signal doesn't notify its readers if the same object is set
   * again.
   */
  set(label: CashDenomination['label'], count: number | null): void {
    this.counts.update((counts) => ({ ...counts, [label]: String(count ?? '') }));
  }

  /**
   * For an unknown field the index is -1, and without the check the first input would get the
   * focus. After the last input, nothing happens.
   */
  focusNext(field: EventTarget | null): void {
    const fields = [...this.host.querySelectorAll('input')];
    const index = fields.findIndex((other) => other === field);
    if (index >= 0) fields[index + 1]?.focus();
  }
}
