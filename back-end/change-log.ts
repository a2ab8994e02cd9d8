export type ChangeAction = 'Created' | 'Updated' | 'Deleted';

export interface Change {
  readonly id: number;
  readonly action: ChangeAction;
  /** When the record changed, in milliseconds since 1970. */
  readonly at: number;
  /** The position in the log. If the record changes again, a new entry at the end of the log replaces this one. */
  readonly n: number;
}

/**
 * Keeps the latest change of each record, oldest first. Devices that have already copied the data load only the changes
 * from this log.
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
   * Returns all changes after position `n` of the log. A device reads these changes page by page. If a record changes
   * again before the device has read all pages, the change moves to the end of the log. So the device still gets the
   * record's latest state.
   */
  after(n: number): readonly Change[] {
    return [...this.changes.values()].filter((change) => change.n > n);
  }
}
