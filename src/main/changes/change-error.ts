import { messageCode } from "@main/ipc/answer";

export const OPEN_OUTCOME = "unresolved";

/** A refusal of a proposal or draft; the message is the code. */
export class ChangeError extends Error {
  constructor(readonly code: string) {
    super(code);
    this.name = "ChangeError";
  }
}

export function insist(holds: unknown, code: string): asserts holds {
  if (!holds) throw new ChangeError(code);
}

/** Stores, record client and hosted connection word their refusals as codes too. Of anything else the outcome is open. */
export function codeOf(error: unknown): string {
  return messageCode(error) ?? OPEN_OUTCOME;
}
