/*
 * Draws a horizontal bar chart of sales, with the kind of item chosen by the `of` input. The
 * filter and `of` form the question, `requests` names the service method that answers it, and
 * `items` normalises the answer. The chart, its height, its text version and the check for an
 * empty result are all computed from `items`, so they share the same order and names.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { ChartConfiguration, Plugin } from 'chart.js';
import { formatAmount, roundAmount } from '../../core/money/money-helpers';
import { injectText } from '../../core/text/inject-text';
import { AppDashboardService, type TopSalesItem } from '../app-dashboard-service';
import { FiguresStateComponent } from '../cards/figures-state-component';
import { branchName, DashboardFilterService } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { ChartCanvasComponent } from './chart-canvas-component';
import { withLeftToRightMark, injectChartStyle, LABEL_WIDTH, nameLines } from './chart-style';
import { EmptyChartComponent } from './empty-chart-component';

/**
 * Maps each kind of chart to the service method that loads it. `as const` keeps the method names
 * as literal types, so the call through `this.dashboard[…]` is type-checked.
 */
const requests = {
  Products: 'getTop10ProductsChart',
  Categories: 'getTop10CategoriesChart',
  Branches: 'getTop10BranchesChart',
  Salesmen: 'getSalesmenChart',
} as const;
export type BarChart = keyof typeof requests;

/** The height of one bar, including the space around it, in pixels. */
const BAR_HEIGHT = 56;
/**
 * Added once to the height of all bars, in pixels.
 */
const AXIS_HEIGHT = 40;
/** The space for the amount next to the longest bar, in pixels. Amounts of several million fit into it. */
const AMOUNT_WIDTH = 76;

/** Shows the products, categories, branches or salesmen with the highest sales. The longest bar is at the top. */
@Component({
  selector: 'app-bar-chart',
  template: `
    <app-figures-state [figures]="figures" [placeholderCount]="5" />
    @if (figures.value() !== undefined) {
      @if (isEmpty()) {
        <app-empty-chart [isSalesmanEmptyChart]="of() === 'Salesmen'" />
      } @else {
        <app-chart-canvas [configuration]="chart()" [figures]="texts()" [style.block-size.px]="height()" />
      }
    }
  `,
  imports: [ChartCanvasComponent, EmptyChartComponent, FiguresStateComponent],
})
export class BarChartComponent {
  private readonly dashboard = inject(AppDashboardService);
  private readonly filter = inject(DashboardFilterService);
  private readonly text = injectText();
  private readonly style = injectChartStyle();

  /**
   * Has to be bound before it is read, because Angular throws an error for a required input
   * without a value. Reading it only inside computed signals and callbacks ensures this.
   */
  readonly of = input.required<BarChart>();

  private readonly question = computed(() => ({ ...this.filter.query(), of: this.of() }));
  /**
   * The service joins the branches with commas again. An empty string survives this too: it is
   * split into a list with one empty string, which is joined to an empty string.
   */
  protected readonly figures = loadFigures(this.question, ({ of, from, to, branches }) =>
    this.dashboard[requests[of]](from, to, branches.split(',')),
  );
  /**
   * The back end may answer with `null`, which becomes an empty list here. Only branches get their
   * names converted and are sorted by descending sales; the others keep the order of the response.
   * `map` creates a new array, so sorting doesn't change the loaded value.
   */
  private readonly items = computed(() => {
    const items = this.figures.value() ?? [];
    if (this.of() !== 'Branches') return items;
    return items
      .map((item) => ({ ...item, name: this.text(branchName(item.name)) }))
      .sort((a, b) => b.sales - a.sales);
  });
  /**
   * Also true for an empty list, because `every` finds no counterexample. Items whose sales are
   * all 0 count as empty too.
   */
  protected readonly isEmpty = computed(() => this.items().every(({ sales }) => !sales));
  /**
   * Grows with the number of items: 10 items need 10 × 56 + 40 = 600 pixels.
   */
  protected readonly height = computed(() => this.items().length * BAR_HEIGHT + AXIS_HEIGHT);
  /**
   * One sentence per bar, with the name first and then the same lines as in the tooltip.
   */
  protected readonly texts = computed(() =>
    this.items().map((item) => [item.name, ...this.lines(item)].join(this.text(', '))),
  );

  /**
   * Depends on the items, the style and the texts, so a change to any of them produces a new
   * configuration.
   */
  protected readonly chart = computed((): ChartConfiguration<'bar', (number | null)[], string[]> => {
    const items = this.items();
    const { amounts, colour, end, font, isRtl, names, options, start, tooltip } = this.style();
    return {
      type: 'bar',
      data: {
        labels: items.map(({ name }) => nameLines(name)),
        datasets: [
          {
            data: items.map(({ sales }) => roundAmount(sales)),
            backgroundColor: colour('accent'),
            borderRadius: 4,
            maxBarThickness: 50,
          },
        ],
      },
      options: {
        ...options,
        indexAxis: 'y',
        interaction: { mode: 'index', axis: 'y', intersect: false },
        layout: { padding: { [end]: AMOUNT_WIDTH } },
        scales: {
          x: { ...amounts, reverse: isRtl },
          y: {
            ...names,
            position: start,
            ticks: { ...names.ticks, autoSkip: false, font: { ...font, size: 11 } },
            // Replaces the width that Chart.js has calculated from the labels, so the space for
            // names doesn't vary with their length.
            afterFit: (axis) => (axis.width = LABEL_WIDTH),
          },
        },
        plugins: {
          tooltip: {
            ...tooltip,
            position: 'customPosition',
            callbacks: {
              // Uses the full name, because the axis label has been split into lines by
              // `nameLines`. The fallback to index 0 covers an empty list of tooltip items.
              title: ([item]) => items[item?.dataIndex ?? 0]?.name,
              label: ({ dataIndex }) => this.lines(items[dataIndex]),
            },
          },
        },
      },
      plugins: [writtenAmounts(font.family, colour('text'), isRtl)],
    };
  });

  /**
   * Builds the details of an item for the tooltip and for `texts`. Only products get the quantity
   * sold and the stock. A stock of 0 is listed, but `null` or a missing value leaves the line out.
   */
  private lines(item: TopSalesItem | undefined): string[] {
    if (!item) return [];
    const { sales, totalSold, inventory } = item;
    const line = (key: string, value: string) => `${this.text(key)}: ${withLeftToRightMark(value)}`;
    const total = line('Total Sales', formatAmount(sales));
    if (this.of() !== 'Products') return [total];
    return [
      total,
      line('Sales Transactions', formatAmount(totalSold ?? 0, 0)),
      ...(typeof inventory === 'number' ? [line('Remaining Inventory', formatAmount(inventory, 0))] : []),
    ];
  }
}

/** Writes the amount next to each bar, so that users don't have to estimate it from the length of the bar. */
function writtenAmounts(family: string, colour: string, isRtl: boolean): Plugin<'bar'> {
  return {
    id: 'writtenAmounts',
    // Runs after the bars are drawn, so the amounts are painted on top of them.
    afterDatasetsDraw(chart) {
      const { ctx, data, scales } = chart;
      const zero = scales.x?.getPixelForValue(0) ?? 0;
      // Paired with `restore` below. Without the pair, the font, colour and alignment would leak
      // into whatever Chart.js draws next on this canvas.
      ctx.save();
      ctx.font = `600 12px ${family}`;
      ctx.fillStyle = colour;
      ctx.textAlign = isRtl ? 'right' : 'left';
      ctx.textBaseline = 'middle';
      // Keeps the digits and signs of an amount in left-to-right order, even in a right-to-left
      // layout.
      ctx.direction = 'ltr';
      chart.getDatasetMeta(0).data.forEach((bar, index) => {
        const amount = Number(data.datasets[0]?.data[index] ?? 0);
        // Starts the text 6 pixels beyond the bar. With zero at 120, a bar that ends at 400 gets
        // its text at 406. A negative bar that ends at 80 gets it at 126, beyond the zero line
        // instead of on the bar. In right-to-left layouts the axis is reversed, so the smaller
        // position counts and the gap is subtracted.
        const end = isRtl ? Math.min(bar.x, zero) - 6 : Math.max(bar.x, zero) + 6;
        ctx.fillText(formatAmount(amount), end, bar.y);
      });
      ctx.restore();
    },
  };
}
