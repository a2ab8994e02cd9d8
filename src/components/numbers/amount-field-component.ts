import { booleanAttribute, Component, computed, input, model, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NumberInput } from './number-input';
import { amountNotation, paymentNotation, quantityNotation } from './number-notation';

let fields = 0;

/**
 * A field for an amount of money or a percentage. A button inside the field, such as "Clear", can be passed as content.
 * All texts have to be translated by the parent component.
 */
@Component({
  selector: 'app-amount-field',
  templateUrl: './amount-field-component.html',
  styleUrl: './amount-field-component.css',
  imports: [NumberInput, TranslatePipe],
})
export class AmountFieldComponent {
  /** `null` while the field is empty. */
  readonly value = model<number | null>(null);
  readonly percent = input(false, { transform: booleanAttribute });
  /** Whether a customer pays this amount. It is then rounded to halalas (0.01 SAR). Prices can have more decimals. */
  readonly isPaid = input(false, { transform: booleanAttribute });
  readonly label = input.required<string>();
  readonly inputId = input(`amount-field-${++fields}`);
  readonly min = input<number>();
  readonly max = input<number>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /**
   * The reason why the value is refused, or "" if the value is fine. If `error`, `min` and `max` are all `undefined`,
   * the field has no line for error messages.
   */
  readonly error = input<string>();

  protected readonly notation = computed(() => {
    if (this.percent()) return quantityNotation;
    return this.isPaid() ? paymentNotation : amountNotation;
  });
  /**
   * Whether the user has left the field. Until then, a number that is too small isn't an error, because the user may
   * still be typing more digits.
   */
  protected readonly wasLeft = signal(false);

  private readonly brokenLimit = computed(() => {
    const [value, min, max] = [this.value(), this.min(), this.max()];
    if (value === null) return undefined;
    if (max !== undefined && value > max) return { text: 'No more than', limit: max };
    if (min !== undefined && value < min) return { text: 'No less than', limit: min };
    return undefined;
  });

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  readonly valid = computed(() => !this.error() && !this.brokenLimit());

  /**
   * The limit (`min` or `max`) in the error message, or `undefined` if there is no error to show. If the number is too
   * small, the error appears only when the user leaves the field, because the user may still be typing more digits.
   */
  protected readonly shownLimit = computed(() => {
    const broken = this.brokenLimit();
    return broken?.limit === this.min() && !this.wasLeft() ? undefined : broken;
  });

  protected readonly isInvalid = computed(() => !!this.error() || !!this.shownLimit());

  protected readonly hasErrorLine = computed(
    () => this.error() !== undefined || this.min() !== undefined || this.max() !== undefined,
  );
}
