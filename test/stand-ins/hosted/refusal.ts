/** Thrown wherever a request can't be carried out; a change that was under way is taken back as a whole. */
export class Refusal extends Error {
  override name = "Refusal";

  constructor(
    readonly status: number,
    readonly code: string,
  ) {
    super(`${status} ${code}`);
  }
}

/** Answers 422: the request was understood and makes no sense. */
export function insist(condition: unknown, code = "invalid"): asserts condition {
  if (!condition) throw new Refusal(422, code);
}

/** Answers 409: the request was built on something that has moved since. */
export function insistCurrent(condition: unknown, code = "conflict"): asserts condition {
  if (!condition) throw new Refusal(409, code);
}

export function insistFound<Value>(value: Value | null | undefined): Value {
  if (value === null || value === undefined) throw new Refusal(404, "not_found");
  return value;
}
