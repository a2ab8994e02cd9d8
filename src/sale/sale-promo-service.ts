import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from './cart/promotions/category-ids';

/** A product's categories, for services that look up its promotions. */
@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
