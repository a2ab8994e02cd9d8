import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from '../offline/catalogue/category-ids';

/** A product's categories, for services that look up its promotions. */
@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
