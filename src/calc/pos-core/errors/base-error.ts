/** An error of the calculation library: `code` is for programs, `message` for people. */
export class BaseError extends Error {
  /** What the error is about, such as the search that found nothing; absent when there is nothing to tell. */
  declare readonly data?: unknown;

  constructor(
    readonly code: string,
    message: string,
    /** An HTTP status, for callers that answer a request. */
    readonly status: number,
    data?: unknown,
  ) {
    super(message);
    this.name = new.target.name;
    if (data !== undefined) this.data = data;
  }
}
