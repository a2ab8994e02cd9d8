/*
 * Loads the inventory value for the chosen locations and shows it as one large amount. The
 * location signal of the filter goes through `loadFigures` to the dashboard service, and `value`
 * picks the single number out of the response for the template.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cubeOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AppDashboardService } from '../app-dashboard-service';
import { DashboardFilterService } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { DashboardCardComponent } from './dashboard-card-component';

/** Shows the total cost of the products in stock, at the locations that the user has chosen on the dashboard. */
@Component({
  selector: 'app-inventory-value',
  template: `
    <app-dashboard-card
      heading="Inventory Value"
      explanation="Quantity of products in inventory multiplied by the cost of each product."
      [icon]="icon"
      [figures]="figures"
    >
      @if (value() !== undefined) {
        <app-amount size="lg" [value]="value() ?? 0" />
      }
      <p class="note">{{ 'Not affected by date filter nor external channel' | translate }}</p>
    </app-dashboard-card>
  `,
  styleUrl: './card-rows.css',
  imports: [AmountComponent, DashboardCardComponent, TranslatePipe],
})
export class InventoryValueComponent {
  private readonly dashboard = inject(AppDashboardService);
  protected readonly icon = cubeOutline;

  /**
   * The locations are the only input, so the date filter has no part in the request. The service
   * turns an empty string into "undefined", which stands for all locations.
   */
  protected readonly figures = loadFigures(inject(DashboardFilterService).locationIds, (location) =>
    this.dashboard.getInventoryValue({ location }),
  );
  /**
   * This is `undefined` while loading and also if the response lacks the field; the amount is
   * hidden in both cases. A value of 0 is still shown.
   */
  protected readonly value = computed(() => this.figures.value()?.inventoryValue);
}
