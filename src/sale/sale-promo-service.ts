import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from '../products/category-ids';

/** Makes `getAllCategoryIdsOfVariant` available to services that look up promotions. */
@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
