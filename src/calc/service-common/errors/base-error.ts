/**
 * An error that a server sends as its response to a request. `status` is the HTTP status, and `message` is for the
 * user.
 */
export class BaseError extends Error {
  constructor(
    override readonly name: string,
    message: string,
    readonly status: number,
    readonly code: string,
  ) {
    super(message);
  }
}

export class PriceLessThanCost extends BaseError {
  constructor(message: string) {
    super('PRICE LESS THAN COST', message, 422, message);
  }
}

export class BadRequestException extends BaseError {
  constructor(message: string) {
    super('Bad Request', message, 400, message);
  }
}
