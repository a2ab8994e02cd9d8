import { HeaderKey } from './header-key';
import { SortOrder } from './sort-order';
import { VelmoApi, type ApiResponse } from './velmo-api';

export class CustomFieldService extends VelmoApi {
  /** Returns the first 100 custom fields of a module such as "product", the oldest first. */
  getAllCustomFields(module: string, authorization: string): Promise<ApiResponse> {
    const filters = [{ columnName: 'module', value: [module], matchMode: 'contains' }];
    const query = {
      sortBy: 'created_at',
      sortDirection: SortOrder.Ascending,
      limit: 100,
      offset: 0,
      filters: JSON.stringify(filters),
    };
    return this.get('/custom-field/list', query, { [HeaderKey.Authorization]: authorization });
  }
}
