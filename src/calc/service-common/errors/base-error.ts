/** A refusal that a server answers with: `status` is the HTTP status, `message` for the person who asked. */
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
