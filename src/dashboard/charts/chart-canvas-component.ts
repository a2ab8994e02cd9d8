import { afterRenderEffect, Component, type ElementRef, input, viewChild } from '@angular/core';
import {
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  type ChartType,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
  type TooltipPositionerFunction,
} from 'chart.js';
import { LABEL_WIDTH } from './chart-style';

declare module 'chart.js' {
  interface TooltipPositionerMap {
    customPosition: TooltipPositionerFunction<ChartType>;
  }
}

Chart.register(
  BarController,
  BarElement,
  CategoryScale,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
);

/**
 * Places a bar's tooltip next to the bar's name, at the height of the user's finger. By default, Chart.js places the
 * tooltip at the end of the bar, where a narrow screen may have no room for it.
 */
Tooltip.positioners.customPosition = function (_, { y }) {
  const { width, options } = this.chart;
  return { x: options.plugins?.tooltip?.rtl ? width - LABEL_WIDTH : LABEL_WIDTH, y };
};

/** Draws a chart. The canvas also contains the figures as text, for screen readers. */
@Component({
  selector: 'app-chart-canvas',
  template: `
    <canvas #canvas>
      <ul>
        @for (figure of figures(); track $index) {
          <li>{{ figure }}</li>
        }
      </ul>
    </canvas>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      min-inline-size: 0;
    }
  `,
})
export class ChartCanvasComponent<Type extends 'bar' | 'line'> {
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  readonly configuration = input.required<ChartConfiguration<Type, (number | null)[], string | string[]>>();
  readonly figures = input.required<readonly string[]>();

  constructor() {
    afterRenderEffect((onCleanup) => {
      const chart = new Chart(this.canvas().nativeElement, this.configuration());
      onCleanup(() => chart.destroy());
    });
  }
}
