import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { pencilOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { AppDashboardService, type DashboardSalesSummary } from '../app-dashboard-service';
import { InfoButtonComponent } from '../cards/info-button-component';
import { DashboardFilterService } from '../dashboard-filter-service';
import type { Figures } from '../figures';
import { progressOf } from './growth';
import { KeyFigureComponent } from './key-figure-component';
import { hasTarget } from './period-flags';

/**
 * Shows the sales in the chosen period and this month's sales target. Each branch has its own target, so the user can
 * change a target only if exactly one branch is chosen.
 */
@Component({
  selector: 'app-sales-target',
  templateUrl: './sales-target-component.html',
  styleUrl: './sales-target-component.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    InfoButtonComponent,
    IonButton,
    IonIcon,
    KeyFigureComponent,
    TranslatePipe,
  ],
})
export class SalesTargetComponent {
  private readonly dashboard = inject(AppDashboardService);
  private readonly filter = inject(DashboardFilterService);
  private readonly messages = inject(MessageService);
  private readonly injector = inject(Injector);
  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly editIcon = pencilOutline;

  readonly figures = input.required<Figures<DashboardSalesSummary>>();

  protected readonly progress = computed(() => {
    const summary = this.figures().value();
    return summary ? progressOf(summary.totalSales, summary.monthlyTarget) : 0;
  });
  protected readonly hasTarget = computed(() =>
    hasTarget(this.filter.dateRange(), this.filter.refreshedAt()),
  );
  /**
   * The ID of the branch whose sales target the user can edit. This is `undefined` if several branches are chosen,
   * because the dashboard then shows only the sum of all targets.
   */
  protected readonly branch = computed(() => {
    const [branch, ...others] = this.filter.branchIds().split(',');
    return others.length === 0 && branch ? branch : undefined;
  });

  protected readonly isEditing = signal(false);
  protected readonly typed = signal<number | null>(null);

  edit(target: number): void {
    this.typed.set(target);
    this.isEditing.set(true);
    afterNextRender(() => this.element.querySelector('input')?.focus(), { injector: this.injector });
  }

  /**
   * Saves the sales target when the user presses Enter (`isConfirmed`) or leaves the field. If the field is empty,
   * pressing Enter saves 0, but leaving the field keeps the old target.
   */
  leave(isConfirmed: boolean): void {
    // Ignore the second call. When the user presses Enter, the field disappears and loses the focus, which calls this
    // method again.
    if (!this.isEditing()) return;
    this.isEditing.set(false);
    const target = this.typed();
    if (isConfirmed || target !== null) void this.editTarget(target ?? 0);
  }

  private async editTarget(target: number): Promise<void> {
    const branch = this.branch();
    const asked = this.filter.query();
    if (!branch || target === this.figures().value()?.monthlyTarget) return;
    try {
      const saved = await answerOf(this.dashboard.setSalesTarget(target, branch, asked.from, asked.to));
      if (this.filter.query() !== asked) return;
      this.figures().value.update((summary) => summary && { ...summary, monthlyTarget: saved.target });
    } catch (error) {
      console.error('The monthly sales target could not be saved.', error);
      void this.messages.failure();
    }
  }
}
