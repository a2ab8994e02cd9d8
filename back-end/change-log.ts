export type ChangeAction = 'Created' | 'Updated' | 'Deleted';

export interface Change {
  readonly id: number;
  readonly action: ChangeAction;
  /** When the variant, promotion or customer was changed, in milliseconds since 1970. */
  readonly at: number;
  /**
   * The sequence number of this log entry. The log keeps only the latest entry for each variant, promotion or customer.
   * When older entries are removed, the others keep their numbers.
   */
  readonly n: number;
}

/**
 * Lists which of a merchant's variants, promotions or customers have changed, so that a device that already has a copy
 * of the data loads only the changes. The log keeps only the latest change to each record.
 */
export class ChangeLog {
  private readonly changes = new Map<number, Change>();
  private count = 0;

  get last(): number {
    return this.count;
  }

  record(id: number, action: ChangeAction): void {
    this.count += 1;
    this.changes.delete(id);
    this.changes.set(id, { id, action, at: Date.now(), n: this.count });
  }

  /**
   * Returns all changes after position `n`. A device reads the log page by page. If an item that is already in the log
   * is changed in the meantime, its entry moves to the end of the log. So the device still reads the latest change.
   */
  after(n: number): readonly Change[] {
    return [...this.changes.values()].filter((change) => change.n > n);
  }
}
