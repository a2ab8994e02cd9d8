import { inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { TooltipOptions } from 'chart.js';
import { type Direction, TextDirection } from '../../core/text/text-direction';

/** The width of the space for the names next to the bars, in pixels. */
export const LABEL_WIDTH = 100;
const NAME_LINE_LETTERS = 16;

/**
 * Returns a function that creates the settings for a chart. Call the returned function inside a `computed`, so that the
 * settings are updated when the text direction changes.
 */
export function injectChartStyle() {
  const direction = toSignal(inject(TextDirection).current, { requireSync: true });
  return () => chartStyle(direction());
}

/**
 * Returns the settings that all charts share, such as the app's colours and font. Some settings depend on whether the
 * text runs from right to left.
 */
function chartStyle(direction: Direction) {
  const colour = (token: string) =>
    getComputedStyle(document.documentElement).getPropertyValue(`--till-${token}`).trim();
  const isRtl = direction === 'rtl';
  const font = { family: getComputedStyle(document.body).fontFamily, size: 12 };
  const ticks = { font, color: colour('text-muted') };
  const start = isRtl ? ('right' as const) : ('left' as const);
  return {
    colour,
    font,
    isRtl,
    start,
    end: isRtl ? ('left' as const) : ('right' as const),
    options: { responsive: true, maintainAspectRatio: false, animation: false as const },
    names: { ticks, grid: { display: false }, border: { display: false } },
    amounts: {
      beginAtZero: true,
      ticks: { ...ticks, callback: (value: number | string) => withLeftToRightMark(tickText(Number(value))) },
      grid: { color: colour('border') },
      border: { display: false, dash: [10, 5] },
    },
    tooltip: {
      rtl: isRtl,
      textDirection: direction,
      // If `rtl` is `true`, Chart.js itself reverses `titleAlign`, but not `bodyAlign`. So only `bodyAlign` depends on
      // the text direction here.
      titleAlign: 'left',
      bodyAlign: start,
      titleFont: font,
      bodyFont: font,
      backgroundColor: colour('text'),
      cornerRadius: 10,
      padding: 10,
      bodySpacing: 10,
      displayColors: false,
    } satisfies Partial<TooltipOptions>,
  };
}

/** Adds a left-to-right mark. Without it, the minus sign of a number in Arabic text appears after the number. */
export function withLeftToRightMark(text: string): string {
  return `\u200e${text}`;
}

/** Shortens the numbers on an axis: 1,500 becomes "1.5k". */
export function tickText(value: number): string {
  const short = (unit: number) =>
    (value / unit).toLocaleString('en-US', { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  if (Math.abs(value) >= 1_000_000) return `${short(1_000_000)}M`;
  if (Math.abs(value) >= 1_000) return `${short(1_000)}k`;
  return String(Math.round(value));
}

/** Splits a long name into several lines, because Chart.js doesn't break long names itself. */
export function nameLines(name: string): string[] {
  const letters = Array.from(name);
  const lines = Math.max(1, Math.ceil(letters.length / NAME_LINE_LETTERS));
  return Array.from({ length: lines }, (_, line) =>
    letters.slice(line * NAME_LINE_LETTERS, (line + 1) * NAME_LINE_LETTERS).join(''),
  );
}
