import type { Salesman } from '../salesman/salesman';

export class SetSearch {
  static readonly type = '[SetSearch] SetSearch';
  constructor(readonly hasSearch = false) {}
}

/** Loads the store's users without being waited for. */
export class setAllStoreUsers {
  static readonly type = '[setAllStoreUsers] setAllStoreUsers';
}

export class UpdateAllStoreUsers {
  static readonly type = '[UpdateAllStoreUsers] UpdateAllStoreUsers';
  constructor(readonly salesMans: readonly Salesman[]) {}
}
