import type { PriceConfiguration, Tax } from '../../../core/settings/tax-service';
import type { VariantSearch } from './dashboard-service';
import type { Salesman } from '../salesman';

/** Searches the back end, or offline the device; there the whole result comes at once. */
export class GetAllSearchProduct {
  static readonly type = '[GetAllSearchProduct] GetAllSearchProduct';
  constructor(
    readonly search: VariantSearch,
    readonly priceConfiguration: PriceConfiguration,
    readonly taxes: readonly Tax[],
  ) {}
}

/** Opens a product from the device: the first of those asked for that it holds. */
export class GetAllProductByIds {
  static readonly type = '[GetAllProductByIds] GetAllProductByIds';
  constructor(
    readonly productIds: readonly number[],
    readonly isPriceInclusive: boolean,
  ) {}
}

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
