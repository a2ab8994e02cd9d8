import type { Salesman } from '../salesman/salesman';

export class SetSearch {
  static readonly type = '[SetSearch] SetSearch';
  constructor(readonly hasSearch = false) {}
}

/** Starts loading the shop's users. The observable that `dispatch` returns completes before they are loaded. */
export class setAllStoreUsers {
  static readonly type = '[setAllStoreUsers] setAllStoreUsers';
}

export class UpdateAllStoreUsers {
  static readonly type = '[UpdateAllStoreUsers] UpdateAllStoreUsers';
  constructor(readonly salesMans: readonly Salesman[]) {}
}
