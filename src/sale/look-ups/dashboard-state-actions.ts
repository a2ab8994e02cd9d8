import type { Salesman } from '../salesman/salesman';

export class SetSearch {
  static readonly type = '[SetSearch] SetSearch';
  constructor(readonly hasSearch = false) {}
}

/** Loads the shop's users, whom the cashier can select as salesmen. `dispatch` completes before they are loaded. */
export class setAllStoreUsers {
  static readonly type = '[setAllStoreUsers] setAllStoreUsers';
}

export class UpdateAllStoreUsers {
  static readonly type = '[UpdateAllStoreUsers] UpdateAllStoreUsers';
  constructor(readonly salesMans: readonly Salesman[]) {}
}
