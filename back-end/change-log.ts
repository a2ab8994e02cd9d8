export type ChangeAction = 'Created' | 'Updated' | 'Deleted';

export interface Change {
  readonly id: number;
  readonly action: ChangeAction;
  /** When the variant, promotion or customer was changed, in milliseconds since 1970. */
  readonly at: number;
  /**
   * The sequence number of this change. It never changes, even when older changes are removed from the log. The log
   * keeps only the latest change of each variant, promotion or customer.
   */
  readonly n: number;
}

/**
 * A log of the changes to a merchant's variants, promotions or customers. If a customer is changed twice, for example,
 * the log contains only the second change. A device that has already copied all data loads only the changes.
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
