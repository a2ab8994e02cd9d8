import { booleanAttribute, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowDownOutline, arrowUpOutline } from 'ionicons/icons';
import { BadgeComponent } from '../../components/badge-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { formatAmount } from '../../core/money/money-helpers';
import { growthOf } from './growth';

const periodsBefore: Readonly<Record<string, string>> = { day: 'Yesterday', week: 'Last week' };

/**
 * Shows a figure, such as today's total sales, and below it the same figure for the previous period, such as yesterday.
 * Elements inside the `<app-key-figure>` tag appear between the two figures. Elements with the attribute `beside`
 * appear next to the figure for the previous period instead.
 */
@Component({
  selector: 'app-key-figure',
  template: `
    <div class="current" [style.--length]="length()">
      @if (isMoney()) {
        <app-amount [value]="current()" />
      } @else {
        <span class="amount">{{ current() }}</span>
      }
      <app-badge [tone]="hasFallen() ? 'danger' : 'success'">
        <ion-icon [icon]="hasFallen() ? icons.down : icons.up" aria-hidden="true" />
        <bdi>{{ growth() }}</bdi>
      </app-badge>
    </div>
    <ng-content />
    <div class="beside">
      <div>
        <span class="label">{{ periodBefore() | translate }}</span>
        @if (isMoney()) {
          <app-amount [value]="before()" />
        } @else {
          <span class="amount">{{ grouped(before()) }}</span>
        }
      </div>
      <ng-content select="[beside]" />
    </div>
  `,
  styleUrl: './key-figure-component.css',
  imports: [AmountComponent, BadgeComponent, IonIcon, TranslatePipe],
})
export class KeyFigureComponent {
  protected readonly icons = { up: arrowUpOutline, down: arrowDownOutline };

  readonly current = input.required<number>();
  readonly before = input.required<number>();
  /**
   * The length of the previous period: "day", "week" or "month". The figure for this period is labelled "Yesterday",
   * "Last week" or "Last month" accordingly.
   */
  readonly unit = input<string>();
  readonly isMoney = input(false, { transform: booleanAttribute });

  protected readonly hasFallen = computed(() => this.current() < this.before());
  protected readonly growth = computed(() => `${this.grouped(growthOf(this.current(), this.before()))}%`);
  protected readonly periodBefore = computed(() => periodsBefore[this.unit() ?? ''] ?? 'Last month');
  /**
   * The number of characters in the amount, including 4 characters for " SAR". The CSS chooses a font size at which
   * this many characters fit on one line.
   */
  protected readonly length = computed(() => formatAmount(this.current()).length + 4);

  protected grouped(value: number): string {
    return formatAmount(value, 0);
  }
}
