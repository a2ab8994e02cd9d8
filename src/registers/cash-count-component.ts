/*
 * Lets the user enter how many of each note and coin there are, and shows what each row is worth.
 * Typing, stepping and clearing all end in `set`, which replaces the form in `counts`; `groups`
 * then recalculates the rows from it. Counts are kept as strings, and an empty string stands for
 * no count.
 */
import { Component, computed, ElementRef, inject, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeCircle, removeOutline } from 'ionicons/icons';
import { AmountFormatPipe } from '../core/money/amount-format-pipe';
import { toWesternDigits } from '../core/to-western-digits';
import {
  calculateValue,
  type CashDenomination,
  cashDenominations,
  type DenominationForm,
} from './cash-count';

/**
 * Splits the list into notes and coins. This needs at least one value below 1, and all such values
 * after the others.
 */
const firstCoin = cashDenominations.findIndex(({ value }) => value < 1);

/** Counts cash note by note: by typing, or by tapping plus while the notes go through the fingers. */
@Component({
  selector: 'app-cash-count',
  templateUrl: './cash-count-component.html',
  styleUrl: './cash-count-component.css',
  imports: [AmountFormatPipe, IonButton, IonIcon, TranslatePipe],
})
export class CashCountComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly counts = model.required<DenominationForm>();

  protected readonly icons = { clear: closeCircle, less: removeOutline, more: addOutline };

  /**
   * `index` is assigned before the split, so it runs on from the notes to the coins.
   */
  readonly groups = computed(() => {
    const rows = cashDenominations.map((denomination, index) => {
      const count = this.counts()[denomination.label] ?? '';
      return { denomination, index, count, worth: calculateValue({ [denomination.label]: count }) };
    });
    return [rows.slice(0, firstCoin), rows.slice(firstCoin)];
  });

  /**
   * The digits are converted before the filter, because `\D` removes everything except 0 to 9,
   * including digits of other scripts.
   */
  type(label: CashDenomination['label'], event: Event): void {
    const field = event.target as HTMLInputElement;
    // What isn't a digit never appears, even where the count stays the same.
    field.value = toWesternDigits(field.value).replace(/\D/g, '');
    this.set(label, field.value);
  }

  step(label: CashDenomination['label'], by: 1 | -1): void {
    const count = Number(this.counts()[label] ?? 0) + by;
    // A count of 0 is stored as an empty string. Going down from 1 or from an empty field
    // therefore leaves the field empty.
    this.set(label, count > 0 ? String(count) : '');
  }

  clearDenomitor(label: CashDenomination['label']): void {
    this.set(label, '');
  }

  /**
   * Follows the order of the fields on the page, from the last note to the first coin. After the
   * last field, nothing happens.
   */
  focusNext(event: Event): void {
    const fields = [...this.host.querySelectorAll('input')];
    fields[fields.indexOf(event.target as HTMLInputElement) + 1]?.focus();
  }

  selectAll(event: Event): void {
    (event.target as HTMLInputElement).select();
  }

  private set(label: CashDenomination['label'], count: string): void {
    // Creates a new object, because the signal wouldn't report a change inside the same one.
    this.counts.update((counts) => ({ ...counts, [label]: count }));
  }
}
