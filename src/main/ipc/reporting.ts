import { errorMessage } from "@shared/util/errors";

export const OK = { ok: true } as const;
export const CANCELED = { ok: false, canceled: true } as const;

/** For channels that report a failure in their reply. */
export function reporting<Reply>(action: () => Promise<Reply>) {
  return action().catch((error) => ({ ok: false as const, error: errorMessage(error) }));
}
