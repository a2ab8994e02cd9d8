/*
 * Reports a missing quotation with status 404 and its ID in `data`.
 */
import { BaseError } from './base-error';

export class QuotationNotFoundError extends BaseError {
  constructor(id: number) {
    super('quotation-not-found', `Quotation with id: ${id} does not exist`, 404, { id });
  }
}
