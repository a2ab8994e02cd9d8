/*
 * Creates the error classes from one factory that fixes the HTTP status, so that code can throw
 * `new NotFound(msgs)` and a handler can tell the cases apart by class or by `statusCode`.
 */
import { HttpStatusCode } from '../api/http-status-code';
import { VelmoApiException } from './velmo-api-exception';

/*
 * One error class for each HTTP error status that the services use. The library exports these classes together, as the
 * namespace `VelmoException`.
 */

function exceptionOf(status: HttpStatusCode) {
  return class extends VelmoApiException {
    constructor(msgs?: unknown, errorCode?: unknown, stackTrace?: unknown) {
      // The messages come first in this constructor, but the base class expects the error code
      // before them, so the order changes here.
      super(status, errorCode, msgs, stackTrace);
    }
  };
}

/**
 * The base constructor takes `name` from the class being created, so renaming one of these classes
 * also changes the `name` of its errors.
 */
export class BadRequest extends exceptionOf(HttpStatusCode.BadRequest) {}
export class Unauthorized extends exceptionOf(HttpStatusCode.Unauthorized) {}
export class NotFound extends exceptionOf(HttpStatusCode.NotFound) {}
export class NotAcceptable extends exceptionOf(HttpStatusCode.NotAcceptable) {}
export class Conflict extends exceptionOf(HttpStatusCode.Conflict) {}
export class UnprocessableEntity extends exceptionOf(HttpStatusCode.UnprocessableEntity) {}
export class InternalServerError extends exceptionOf(HttpStatusCode.InternalServerError) {}
export class NotImplemented extends exceptionOf(HttpStatusCode.NotImplemented) {}
export class BadGateway extends exceptionOf(HttpStatusCode.BadGateway) {}
export class ServiceUnavailable extends exceptionOf(HttpStatusCode.ServiceUnavailable) {}
export class GatewayTimeout extends exceptionOf(HttpStatusCode.GatewayTimeout) {}
