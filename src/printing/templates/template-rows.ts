import type { PrintTemplate } from '../../core/settings/print-template';
import type { PrinterTemplateAssignment } from '../saved/saved-printer';

/** A row of the dialog in which the user assigns templates to a printer. */
export interface TemplateRow {
  /** Identifies the row. A row keeps its key when other rows are added or removed. */
  readonly key: number;
  /** The ID of the template, or `undefined` until the user has chosen one. */
  readonly id?: number;
  readonly name?: string;
  readonly copies: number;
}

type Template = Pick<PrintTemplate, 'id' | 'name'>;

/** Returns a row for each template that is assigned to the printer, or one empty row if no template is assigned. */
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

/**
 * Returns the templates that the user can choose in one row of the dialog for assigning print templates to a printer.
 * Each row assigns one template. Templates that are chosen in other rows are left out, because a template can only be
 * in one row. The row's own template is always included, even if the merchant's list doesn't contain it any more.
 */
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

/**
 * Returns the template and the number of copies that the user has chosen in each row. Returns `undefined` if a row has
 * no template yet.
 */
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
