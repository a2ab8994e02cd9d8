import type { PrintTemplate } from '../../core/settings/print-template';
import type { PrinterTemplateAssignment } from '../saved/saved-printer';

/** An assignment in the making. */
export interface TemplateRow {
  /** stays the row's own while others come and go */
  readonly key: number;
  /** none chosen yet */
  readonly id?: number;
  readonly name?: string;
  readonly copies: number;
}

type Template = Pick<PrintTemplate, 'id' | 'name'>;

/** There is always a row to choose in. */
export function rowsOf(assignments: readonly PrinterTemplateAssignment[] = []): readonly TemplateRow[] {
  const rows = assignments.map((assignment, key) => ({ ...assignment, key }));
  return rows.length > 0 ? rows : addRow([]);
}

export function addRow(rows: readonly TemplateRow[]): readonly TemplateRow[] {
  return [...rows, { key: Math.max(-1, ...rows.map(({ key }) => key)) + 1, copies: 1 }];
}

export function removeRow(rows: readonly TemplateRow[], key: number): readonly TemplateRow[] {
  const others = rows.filter((row) => row.key !== key);
  return others.length > 0 ? others : addRow(rows).slice(-1);
}

/** What no other row has, and the row's own: also while, or when, the merchant's list doesn't have it. */
export function offeredTo(
  row: TemplateRow,
  rows: readonly TemplateRow[],
  templates: readonly Template[],
): readonly Template[] {
  const taken = rows.filter((other) => other !== row).map(({ id }) => id);
  const free = templates.filter(({ id }) => !taken.includes(id));
  const { id, name = '' } = row;
  return id === undefined || free.some((template) => template.id === id) ? free : [{ id, name }, ...free];
}

/** Undefined while a row has no template. */
export function assignmentsOf(
  rows: readonly TemplateRow[],
  templates: readonly Template[],
): readonly PrinterTemplateAssignment[] | undefined {
  const assignments = rows.flatMap(({ id, copies, name }) => {
    if (id === undefined) return [];
    return { id, copies, name: templates.find((template) => template.id === id)?.name ?? name };
  });
  return assignments.length === rows.length ? assignments : undefined;
}
