/**
 * An error that the calculation library throws. To tell errors apart, check `code` instead of the text in `message`.
 */
export class BaseError extends Error {
  /** Details about the error, such as the serial number that wasn't found. Missing if there are no details. */
  declare readonly data?: unknown;

  constructor(
    readonly code: string,
    message: string,
    /**
     * The HTTP status for this error, such as 404. If a request causes this error, the server responds with this
     * status.
     */
    readonly status: number,
    data?: unknown,
  ) {
    super(message);
    this.name = new.target.name;
    if (data !== undefined) this.data = data;
  }
}
