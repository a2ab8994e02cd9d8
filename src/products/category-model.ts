/** A category as the back end lists it. */
export interface CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  readonly parents?: CategoryRecord[];
}

/** One of the merchant's categories. Its `label` and `value` let drop-down lists show it. */
export class CategoryModel implements CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  /** The categories above this one, nearest first. */
  parents: CategoryRecord[];

  constructor(record: CategoryRecord) {
    // Keep all other fields that the back end sends, too.
    Object.assign(this, record);
    this.id = record.id;
    this.name = record.name;
    this.parentId = record.parentId;
    this.parents = record.parents ?? [];
  }

  /** @deprecated The app itself doesn't use this, but other code may. */
  get label(): string {
    return this.name;
  }

  /** @deprecated The app itself doesn't use this, but other code may. */
  get value(): number {
    return this.id;
  }
}
