import { booleanAttribute, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { formatAmount, roundAmount } from '../../core/money/money-helpers';

/** An amount of money with its currency, in one piece that never breaks: "1,234.50 SAR". */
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
  /** No longer asked: another amount stands in its place. */
  readonly struck = input(false, { transform: booleanAttribute });

  /** For notes and coins, which have no decimals beyond their own: "500", "0.5". */
  readonly plain = input(false, { transform: booleanAttribute });

  readonly text = computed(() =>
    this.plain() ? String(this.value()) : formatAmount(roundAmount(this.value())),
  );
}
