export type ChangeAction = 'Created' | 'Updated' | 'Deleted';

export interface Change {
  readonly id: number;
  readonly action: ChangeAction;
  /** When the variant, promotion or customer was changed, in milliseconds since 1970. */
  readonly at: number;
  /** The position in the log. When the same customer, for example, is changed again, the entry moves to the end. */
  readonly n: number;
}

/**
 * The changes to a merchant's variants, promotions or customers. Devices load only these changes instead of all data
 * again.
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

  /** Returns the changes that a device hasn't loaded yet: all changes after position `n`. */
  after(n: number): readonly Change[] {
    return [...this.changes.values()].filter((change) => change.n > n);
  }
}
