/*
 * Loads the payment method report for the chosen dates and locations and lists its amounts in a
 * dashboard card. The filter signals feed `question`, `loadFigures` passes this to the dashboard
 * service, and both the card and the template read the resulting `figures`. The card needs them
 * for its placeholder and error message, the template for the rows.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { walletOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AppDashboardService } from '../app-dashboard-service';
import { DashboardFilterService } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { DashboardCardComponent } from './dashboard-card-component';

/** Shows the total amount for each payment method, and the total amount that was sold on credit. */
@Component({
  selector: 'app-amount-collected',
  template: `
    <app-dashboard-card
      heading="Amount Collected"
      explanation="Amount of money collected from different payment methods."
      [icon]="icon"
      [figures]="figures"
      [placeholderCount]="3"
    >
      @if (figures.value(); as report) {
        <dl>
          @for (method of report.paymentMethodsValues; track $index) {
            <div>
              <dt dir="auto">{{ method.name | translate }}</dt>
              <dd><app-amount [value]="method.total ?? 0" /></dd>
            </div>
          }
          <div class="total">
            <dt>{{ 'Total (Tax Inclusive)' | translate }}</dt>
            <dd>
              @if (report.total !== undefined) {
                <app-amount [value]="report.total" />
              }
            </dd>
          </div>
          <div class="apart">
            <dt>{{ 'Debit_dashboard' | translate }}</dt>
            <dd><app-amount [value]="report.postPay ?? 0" /></dd>
          </div>
        </dl>
      }
      <p class="note">{{ 'Not affected by external channel filter' | translate }}</p>
    </app-dashboard-card>
  `,
  styleUrl: './card-rows.css',
  imports: [AmountComponent, DashboardCardComponent, TranslatePipe],
})
export class AmountCollectedComponent {
  private readonly dashboard = inject(AppDashboardService);
  private readonly filter = inject(DashboardFilterService);
  protected readonly icon = walletOutline;

  /**
   * The keys must match the parameter names of `getPaymentMethodReport`, because the object is
   * handed on unchanged. The service also derives the local start day from `startDate`.
   */
  private readonly question = computed(() => ({
    startDate: this.filter.dateRange().from,
    endDate: this.filter.dateRange().to,
    location: this.filter.locationIds(),
  }));
  /**
   * The value is `undefined` until the report is loaded, but `null` if the back end answers with a
   * status other than 200, such as 204. With `null`, the placeholder disappears and the template
   * leaves out the whole list, so only the heading and the note remain.
   */
  protected readonly figures = loadFigures(this.question, (question) =>
    this.dashboard.getPaymentMethodReport(question),
  );
}
