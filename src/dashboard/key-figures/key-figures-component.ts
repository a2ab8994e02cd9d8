import { Component, computed, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline, cashOutline, flagOutline } from 'ionicons/icons';
import { PrecisionMath } from '../../core/money/precision-math';
import { PermissionService } from '../../core/permissions/permission-service';
import type { DashboardSalesSummary } from '../app-dashboard-service';
import { DashboardCardComponent } from '../cards/dashboard-card-component';
import type { Figures } from '../figures';
import { KeyFigureComponent } from './key-figure-component';
import { SalesTargetComponent } from './sales-target-component';

const allCards = [
  {
    id: 'sales',
    heading: 'Sales',
    explanation:
      'Total tax inclusive sales during the filtered period in addition to the target feature which allows you to set a monthly sales target',
    icon: flagOutline,
    permission: 'new_dashboard.sales_target',
  },
  {
    id: 'sales-transactions',
    heading: 'Sales Transactions',
    explanation: 'Total number of sales transactions during the filtered period',
    icon: cartOutline,
    permission: 'new_dashboard.sales_transaction',
  },
  {
    id: 'net-income',
    heading: 'Net Income',
    explanation: 'Total sales (tax exclusive) subtracted by the cost of goods sold and expenses',
    icon: cashOutline,
    permission: 'new_dashboard.net_income',
  },
] as const;

/**
 * Shows the sales, the number of transactions and the net income on separate cards. On a tablet, the cards are side by
 * side. On a phone, the user swipes from one card to the next.
 */
@Component({
  selector: 'app-key-figures',
  templateUrl: './key-figures-component.html',
  styleUrl: './key-figures-component.css',
  imports: [DashboardCardComponent, KeyFigureComponent, SalesTargetComponent, TranslatePipe],
  host: { '[hidden]': 'cards().length === 0' },
})
export class KeyFiguresComponent {
  private readonly permissions = inject(PermissionService);
  private readonly row = viewChild.required<ElementRef<HTMLElement>>('row');

  readonly figures = input.required<Figures<DashboardSalesSummary>>();
  /**
   * Whether the merchant has installed an additional app that records expenses. Without that app, the expenses are
   * unknown, so the net income isn't shown.
   */
  readonly isExpenseInstalled = input.required<boolean>();

  protected readonly cards = computed(() =>
    allCards.filter(
      ({ id, permission }) =>
        this.permissions.has(permission) && (id !== 'net-income' || this.isExpenseInstalled()),
    ),
  );
  protected readonly visibleCard = signal(0);

  protected readonly netIncome = computed(() => {
    const summary = this.figures().value();
    return {
      current: PrecisionMath.subtract(summary?.profit, summary?.expenses),
      before: PrecisionMath.subtract(summary?.lastCycleProfit, summary?.lastCycleExpenses),
    };
  });

  noteScroll(): void {
    const { scrollLeft, clientWidth } = this.row().nativeElement;
    // In Arabic, the row of cards begins on the right, and `scrollLeft` is negative.
    this.visibleCard.set(Math.round(Math.abs(scrollLeft) / clientWidth));
  }

  show(place: number): void {
    this.row().nativeElement.children[place]?.scrollIntoView({
      behavior: 'smooth',
      block: 'nearest',
      inline: 'start',
    });
  }
}
