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
