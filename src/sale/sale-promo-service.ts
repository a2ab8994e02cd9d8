import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from '../products/category-ids';

/** Finds the categories of a product, for services that look up its promotions. */
@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
