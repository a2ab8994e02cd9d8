export type ChangeAction = 'Created' | 'Updated' | 'Deleted';

export interface Change {
  readonly id: number;
  readonly action: ChangeAction;
  /** Milliseconds since 1970. */
  readonly at: number;
  /** Position in the log; a later change of the same record gives it a new one. */
  readonly n: number;
}

/** The latest change of each record, oldest first: devices that copied the data ask what happened since. */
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

  /** Everything after a position; a record that changes while a device reads page by page comes (again) at the end. */
  after(n: number): readonly Change[] {
    return [...this.changes.values()].filter((change) => change.n > n);
  }
}
