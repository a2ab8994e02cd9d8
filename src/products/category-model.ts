/** A category as the back end lists it. */
export interface CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  readonly parents?: CategoryRecord[];
}

/** One of the merchant's categories; also an entry of a drop-down list. */
export class CategoryModel implements CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  /** The categories above this one, nearest first. */
  parents: CategoryRecord[];

  constructor(record: CategoryRecord) {
    // Whatever else the back end sends is carried along.
    Object.assign(this, record);
    this.id = record.id;
    this.name = record.name;
    this.parentId = record.parentId;
    this.parents = record.parents ?? [];
  }

  get label(): string {
    return this.name;
  }

  get value(): number {
    return this.id;
  }
}
