/**
 * An error that the calculation library throws. To tell errors apart, check `code` instead of the text in `message`.
 */
export class BaseError extends Error {
  /** Details about the error, such as the serial number that wasn't found. Missing if there are no details. */
  declare readonly data?: unknown;

  constructor(
    readonly code: string,
    message: string,
    /** The HTTP status, such as 404, with which a server answers a request that causes this error. */
    readonly status: number,
    data?: unknown,
  ) {
    super(message);
    this.name = new.target.name;
    if (data !== undefined) this.data = data;
  }
}
