import { formatDate } from '@angular/common';
import { DATE_FORMAT_COMPACT } from '../core/app-constants';
import type { Quotation } from './quotation';

/**
 * Returns the quotation number, such as "Q20240305-57". Customers show this number to the cashier when they come back
 * to buy.
 */
export function quotationNumber({ createdAt, id }: Pick<Quotation, 'createdAt' | 'id'>): string {
  return `Q${formatDate(createdAt, DATE_FORMAT_COMPACT, 'en-US')}-${id}`;
}
