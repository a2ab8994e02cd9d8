import { formatDate } from '@angular/common';
import { DATE_FORMAT_COMPACT } from '../core/app-constants';
import type { Quotation } from './quotation';

/** "Q20240305-57", by which the customer asks for it again. */
export function quotationNumber({ createdAt, id }: Pick<Quotation, 'createdAt' | 'id'>): string {
  return `Q${formatDate(createdAt, DATE_FORMAT_COMPACT, 'en-US')}-${id}`;
}
