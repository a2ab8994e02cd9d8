import { booleanAttribute, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { formatAmount, roundAmount } from '../../core/money/money-helpers';

/**
 * An amount of money with its currency, such as "1,234.50 SAR". The amount and the currency always stay on the same
 * line.
 */
@Component({
  selector: 'app-amount',
  template: `<span class="amount">{{ text() }}</span
    >&ngsp;<span class="currency">{{ 'SAR' | translate }}</span>`,
  styleUrl: './amount-component.css',
  imports: [TranslatePipe],
  host: {
    '[class]': 'size()',
    '[class.struck]': 'struck()',
    '[attr.role]': "struck() ? 'deletion' : null",
  },
})
export class AmountComponent {
  readonly value = input.required<number>();
  readonly size = input<'sm' | 'md' | 'lg'>('md');
  /** Whether the amount is crossed out because another amount replaces it. */
  readonly struck = input(false, { transform: booleanAttribute });

  /**
   * Whether to show the number as it is, instead of with two decimals. Used for the values of notes and coins, such as
   * "500" and "0.5".
   */
  readonly plain = input(false, { transform: booleanAttribute });

  readonly text = computed(() =>
    this.plain() ? String(this.value()) : formatAmount(roundAmount(this.value())),
  );
}
