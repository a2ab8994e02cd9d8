/** One measured line of `npm run bench`. */
export interface Figure {
  readonly name: string;
  readonly value: number;
  /** ms, kB, or "×" for a ratio. Left out for plain counts. */
  readonly unit?: 'ms' | 'kB' | '×';
  /** The most that it may be on a machine that does nothing else. */
  readonly limit?: number;
  /** What the value was made from. */
  readonly detail?: string;
}

export function printFigures(figures: readonly Figure[]): void {
  for (const { name, value, unit, limit, detail = '' } of figures) {
    const most = limit === undefined ? '' : `limit ${limit}`;
    const tooMuch = limit !== undefined && value > limit ? '  ← TOO MUCH' : '';
    console.log(
      `${name.padEnd(64)} ${amount(value, unit).padStart(9)}  ${most.padEnd(10)} ${detail}${tooMuch}`.trimEnd(),
    );
  }
}

function amount(value: number, unit: Figure['unit']): string {
  const digits = unit === '×' || (unit === 'ms' && value < 10) ? 2 : 0;
  return unit ? `${value.toFixed(digits)} ${unit}` : value.toFixed(0);
}
