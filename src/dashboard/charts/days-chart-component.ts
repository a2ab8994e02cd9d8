/*
 * Loads the daily figures for the filter's dates and branches, and turns them into a Chart.js line
 * configuration and one line of text per day. The answer flows from `figures` into `days`, and the
 * empty state, the texts and the chart are all derived from `days`, so they cover the same dates.
 * When the days or the text direction change, `chart` returns a new configuration, for which the
 * canvas component destroys the old chart and draws another.
 */
import { formatDate } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { formatAmount } from '../../core/money/money-helpers';
import { injectText } from '../../core/text/inject-text';
import { AppDashboardService } from '../app-dashboard-service';
import { FiguresStateComponent } from '../cards/figures-state-component';
import { DashboardFilterService } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { ChartCanvasComponent } from './chart-canvas-component';
import { withLeftToRightMark, injectChartStyle } from './chart-style';
import { EmptyChartComponent } from './empty-chart-component';
import { salesByDay, type SalesDay } from './sales-by-day';

/** Shows the sales of each day as a line. The line never continues into the future, even if the chosen period does. */
@Component({
  selector: 'app-days-chart',
  template: `
    <app-figures-state [figures]="figures" [placeholderCount]="5" />
    @if (figures.value() !== undefined) {
      @if (isEmpty()) {
        <app-empty-chart />
      } @else {
        <app-chart-canvas [configuration]="chart()" [figures]="texts()" />
      }
    }
  `,
  styles: `
    app-chart-canvas {
      block-size: 350px;
    }
  `,
  imports: [ChartCanvasComponent, EmptyChartComponent, FiguresStateComponent],
})
export class DaysChartComponent {
  private readonly dashboard = inject(AppDashboardService);
  private readonly filter = inject(DashboardFilterService);
  private readonly text = injectText();
  private readonly style = injectChartStyle();

  /**
   * `loadFigures` calls `inject`, so it has to run while the component is being created, and it
   * needs `filter` to be initialized first.
   */
  protected readonly figures = loadFigures(this.filter.query, ({ from, to, branches }) =>
    this.dashboard.getSalesByDayChart(from, to, branches.split(',')),
  );
  /**
   * The time of the last refresh serves as "now": days that begin after it get `null` instead of
   * an amount. While the figures are loading, the empty list gives days with 0, but the template
   * shows no chart until `value` is defined.
   */
  private readonly days = computed(() =>
    salesByDay(this.filter.dateRange(), this.figures.value() ?? [], this.filter.refreshedAt()),
  );
  /**
   * Both 0 and `null` count as no sales, so a period that lies wholly in the future is empty, too.
   */
  protected readonly isEmpty = computed(() => this.days().every(({ sales }) => !sales));
  protected readonly texts = computed(() =>
    this.days().map((day) => [this.dayText(day), ...this.lines(day)].join(this.text(', '))),
  );

  protected readonly chart = computed((): ChartConfiguration<'line', (number | null)[], string> => {
    // The labels, the points and the tooltip callbacks share this one array, so a `dataIndex` from
    // Chart.js finds the right day in it.
    const days = this.days();
    const { amounts, colour, end, isRtl, names, options, start, tooltip } = this.style();
    return {
      type: 'line',
      data: {
        labels: days.map(({ day }) => formatDate(day, 'dd/MM', 'en-US')),
        datasets: [
          {
            data: days.map(({ sales }) => sales),
            borderColor: colour('accent'),
            backgroundColor: colour('accent-soft'),
            pointBackgroundColor: colour('accent'),
            fill: true,
            tension: 0.4,
            // Without this setting, the curve would go below zero next to a day without sales.
            cubicInterpolationMode: 'monotone',
            pointRadius: 3,
            pointHoverRadius: 4,
          },
        ],
      },
      options: {
        ...options,
        interaction: { mode: 'index', intersect: false },
        layout: { padding: { [end]: 20 } },
        scales: {
          x: {
            ...names,
            reverse: isRtl,
            // Don't let Chart.js rotate the dates when space is short. If the last date were rotated, it would extend
            // beyond the edge of the chart, and its end would be cut off.
            ticks: { ...names.ticks, autoSkipPadding: 12, maxRotation: 0 },
          },
          y: { ...amounts, position: start },
        },
        plugins: {
          tooltip: {
            ...tooltip,
            titleMarginBottom: 7,
            callbacks: {
              // Chart.js passes a list of items, which the types allow to be empty, hence the
              // fallback to the first day.
              title: ([item]) => this.dayText(days[item?.dataIndex ?? 0]),
              label: ({ dataIndex }) => this.lines(days[dataIndex]),
            },
          },
        },
      },
    };
  });

  /**
   * The English short month is the translation key: 1 May 2024 looks up "May" and puts the
   * translation between 1 and 2024. The day and year are read in local time, matching the local
   * midnights that `salesByDay` creates.
   */
  private dayText(day: SalesDay | undefined): string {
    if (!day) return '';
    const month = this.text(formatDate(day.day, 'MMM', 'en-US'));
    return `${day.day.getDate()} ${month} ${day.day.getFullYear()}`;
  }

  /**
   * Used for both the tooltip and the text for screen readers, so the two have the same wording. A
   * missing day or a `null` amount is written as 0.
   */
  private lines(day: SalesDay | undefined): string[] {
    return [
      `${this.text('Sales Amount')}: ${withLeftToRightMark(formatAmount(day?.sales ?? 0))}`,
      `${this.text('No. of Sales')}: ${formatAmount(day?.salesCount ?? 0, 0)}`,
    ];
  }
}
