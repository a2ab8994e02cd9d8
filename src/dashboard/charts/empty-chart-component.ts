/*
 * Switches between two messages, each with a picture, a heading and a piece of advice, depending
 * on a single input; the English texts are the translation keys.
 */
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Appears in place of a chart if nothing was sold in the chosen period. */
@Component({
  selector: 'app-empty-chart',
  template: `
    @if (isSalesmanEmptyChart()) {
      <img src="assets/images/empty-salesman-chart.svg" width="120" height="96" alt="" />
      <h3>{{ 'No Data Available' | translate }}</h3>
      <p>
        {{
          'Please enable salesmen feature in the POS settings and make sure to add salesman to each invoice'
            | translate
        }}
      </p>
    } @else {
      <img src="assets/images/empty-chart.svg" width="120" height="96" alt="" />
      <h3>{{ 'No statistics available' | translate }}</h3>
      <p>{{ 'Please make a sale to view the chart' | translate }}</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      min-block-size: 210px;
      padding: var(--till-space-4);
      text-align: center;
    }
    h3 {
      margin: var(--till-space-3) 0 var(--till-space-1);
      font-size: var(--till-text-md);
      font-weight: 600;
    }
    p {
      max-inline-size: 24rem;
      margin: 0;
      color: var(--till-text-muted);
    }
  `,
  imports: [TranslatePipe],
})
export class EmptyChartComponent {
  /**
   * Stays `false` unless the parent sets it, so the days chart, which passes nothing, shows the
   * advice to make a sale. With `true`, the user is told to enable the salesmen feature and to add
   * a salesman to each invoice.
   */
  readonly isSalesmanEmptyChart = input(false);
}
