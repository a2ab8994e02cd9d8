/*
 * Offers the shared category look-up as a member of an injectable service.
 */
import { Service } from '@angular/core';
import { getAllCategoryIdsOfVariant } from '../products/category-ids';

@Service()
export class SalePromoService {
  readonly getAllCategoryIdsOfVariant = getAllCategoryIdsOfVariant;
}
