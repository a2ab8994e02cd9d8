/** An error with the HTTP status, the code and the messages of a back-end service's error response. */
export class VelmoApiException extends Error {
  constructor(
    readonly statusCode: number,
    readonly errorCode?: unknown,
    readonly msgs?: unknown,
    readonly stackTrace?: unknown,
  ) {
    super();
    this.name = new.target.name;
  }

  get Error(): { stackTrace: unknown; errorCode: unknown; meta: { msgs: unknown } } {
    return { stackTrace: this.stackTrace, errorCode: this.errorCode, meta: { msgs: this.msgs } };
  }

  get status(): number {
    return this.statusCode;
  }

  get trace(): unknown {
    return this.stackTrace;
  }

  get code(): unknown {
    return this.errorCode;
  }

  get response(): unknown {
    return this.msgs;
  }
}
