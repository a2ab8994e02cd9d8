import { inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { TooltipOptions } from 'chart.js';
import { type Direction, TextDirection } from '../../core/text/text-direction';

/** Room for the names of bars. */
export const LABEL_WIDTH = 100;
const NAME_LINE_LETTERS = 16;

/** Gives the style of charts as the page is read at that moment. */
export function injectChartStyle() {
  const direction = toSignal(inject(TextDirection).current, { requireSync: true });
  return () => chartStyle(direction());
}

/** What all charts share: the app's colours and letters, and where reading begins. */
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
      ticks: { ...ticks, callback: (value: number | string) => fromLeft(tickText(Number(value))) },
      grid: { color: colour('border') },
      border: { display: false, dash: [10, 5] },
    },
    tooltip: {
      rtl: isRtl,
      textDirection: direction,
      // `rtl` mirrors the side of the title, but not of the lines below it.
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

/** A number among Arabic text: without the mark its minus would stand behind it. */
export function fromLeft(text: string): string {
  return `\u200e${text}`;
}

/** 1,500 is "1.5k" on an axis. */
export function tickText(value: number): string {
  const short = (unit: number) =>
    (value / unit).toLocaleString('en-US', { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  if (Math.abs(value) >= 1_000_000) return `${short(1_000_000)}M`;
  if (Math.abs(value) >= 1_000) return `${short(1_000)}k`;
  return String(Math.round(value));
}

/** A long name goes on below. */
export function nameLines(name: string): string[] {
  const letters = Array.from(name);
  const lines = Math.max(1, Math.ceil(letters.length / NAME_LINE_LETTERS));
  return Array.from({ length: lines }, (_, line) =>
    letters.slice(line * NAME_LINE_LETTERS, (line + 1) * NAME_LINE_LETTERS).join(''),
  );
}
