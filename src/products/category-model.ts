export interface CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  readonly parents?: CategoryRecord[];
}

export class CategoryModel implements CategoryRecord {
  readonly id: number;
  readonly name: string;
  readonly parentId?: number | null;
  /** The parent category, followed by the parent of that category, and so on. */
  parents: CategoryRecord[];

  constructor(record: CategoryRecord) {
    // The back end may send more fields than `CategoryRecord` declares. Copy these too.
    Object.assign(this, record);
    this.id = record.id;
    this.name = record.name;
    this.parentId = record.parentId;
    this.parents = record.parents ?? [];
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  get label(): string {
    return this.name;
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  get value(): number {
    return this.id;
  }
}
