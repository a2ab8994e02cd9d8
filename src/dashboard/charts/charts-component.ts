/*
 * Turns the fixed list of graphs into tabs and draws the selected one. Permissions narrow the
 * list, the remaining names become translated choices, and the choice row writes the user's pick
 * back into `selectedGraph`, which decides what the template shows. `Days` has a component of its
 * own. The other names share one bar chart, which stays in place and gets a new `of` when the user
 * moves between them.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { cashOutline } from 'ionicons/icons';
import { type Choice, ChoiceRowComponent } from '../../components/choice-row-component';
import { PermissionService } from '../../core/permissions/permission-service';
import { injectText } from '../../core/text/inject-text';
import { DashboardCardComponent } from '../cards/dashboard-card-component';
import { BarChartComponent } from './bar-chart-component';
import { DaysChartComponent } from './days-chart-component';
import { type Graph, graphs } from './graphs';

/**
 * Shows the sales in the chosen period by day, product, category, branch or salesman. Each user sees only the charts
 * that their permissions allow.
 */
@Component({
  selector: 'app-charts',
  template: `
    @if (selectedGraph(); as graph) {
      <app-dashboard-card heading="dashboard.Sales" [icon]="icon">
        <app-choice-row
          look="wrapped"
          [choices]="graphsTypes()"
          [chosen]="graph"
          (chosenChange)="selectedGraph.set($event)"
        />
        @if (graph === 'Days') {
          <app-days-chart />
        } @else {
          <app-bar-chart [of]="graph" />
        }
      </app-dashboard-card>
    }
  `,
  styles: `
    app-choice-row {
      margin-block-end: var(--till-space-3);
      padding-inline: 0;
    }
  `,
  imports: [BarChartComponent, ChoiceRowComponent, DashboardCardComponent, DaysChartComponent],
})
export class ChartsComponent {
  private readonly permissions = inject(PermissionService);
  private readonly text = injectText();
  protected readonly icon = cashOutline;

  /**
   * Checked once, when the component is created, so `permissions` has to be initialized above. The
   * order of `graphs` is kept: with only the product and branch permissions, this holds Products,
   * then Branches.
   */
  private readonly permitted = graphs.filter(({ permission }) => this.permissions.has(permission));
  protected readonly graphsTypes = computed((): readonly Choice<Graph>[] =>
    this.permitted.map(({ name }) => ({
      value: name,
      label: this.text(`dashboard.${name}`),
    })),
  );
  /**
   * Starts with the first permitted graph. Without any permission it is `undefined`, and the
   * template leaves out the whole card.
   */
  readonly selectedGraph = signal<Graph | undefined>(this.permitted[0]?.name);
}
