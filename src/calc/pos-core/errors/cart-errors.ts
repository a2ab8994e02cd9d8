/*
 * Defines the errors for failed cart operations, each with a fixed code and HTTP status 400. The
 * offending serial number or search is passed on as `data`, whereas `OutOfStockError` passes
 * nothing, so its `data` stays missing.
 */
import type { LineItemSearch } from '../cart/cart-types';
import { BaseError } from './base-error';

export class InvalidSerialNumberError extends BaseError {
  constructor(serial: string) {
    super('invalid-serial-number', 'Serial number not found', 400, { serial });
  }
}

export class OutOfStockError extends BaseError {
  constructor() {
    super('out-of-stock', 'Product out of stock', 400);
  }
}

export class ProductNotFoundInCart extends BaseError {
  constructor(search: LineItemSearch) {
    super('not-found-in-cart', 'Product not found in cart.', 400, search);
  }
}

export class InvalidSearchParameters extends BaseError {
  constructor(search: LineItemSearch) {
    super('invalid-search-parameters', 'Invalid search parameter(s)', 400, search);
  }
}
