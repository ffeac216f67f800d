/** A refused or failed exchange with the record service; the message is the code. */
export class ZolReadError extends Error {
  constructor(
    readonly code: string,
    /** The service has settled the request for good, so that nothing is left to repeat. */
    readonly definitive = false,
  ) {
    super(code);
    this.name = "ZolReadError";
  }
}

export class ZolAccessError extends ZolReadError {
  constructor(
    /** The whole connection was refused, and not only this request. */
    readonly connectionDenied: boolean,
  ) {
    super("access-denied");
    this.name = "ZolAccessError";
  }
}

/** A record is asked for by its id alone. A service that refuses this for good has no such record any more. */
export const isRecordGone = (error: unknown): boolean =>
  error instanceof ZolReadError && error.code === "invalid" && error.definitive;

/** Refuses a value that breaks a rule, without a word about whether the service carried anything out. */
export function ensure(holds: boolean, code = "invalid"): asserts holds {
  if (!holds) throw new ZolReadError(code);
}
