/** A refusal of the hosted service or of a request to it; the message is the code. */
export class HostedError extends Error {
  constructor(
    readonly code: string,
    /** The status behind it, when the service answered. */
    readonly httpStatus?: number,
    /** The refusal carries no error of the service's own: a proxy or load balancer on the way may have answered. */
    readonly isForeign = false,
  ) {
    super(code);
    this.name = "HostedError";
  }
}
