/** For calls whose failure shows nothing and keeps what the store holds: undefined in place of the failure. */
export function quietly<Result>(call: Promise<Result>): Promise<Result | undefined> {
  return call.catch(() => undefined);
}
