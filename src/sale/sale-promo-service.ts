import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from '../products/category-ids';

/** A product's categories, for services that look up its promotions. */
@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
