import { describeDiskError } from "@main/util/fs-errors";
import { replying } from "@shared/ipc/reply";

export const OK = { ok: true } as const;
export const CANCELED = { ok: false, canceled: true } as const;

/** For channels that report a failure in their reply. */
export function reporting<Reply>(action: () => Promise<Reply>) {
  const described = action().catch((error) => Promise.reject(describeDiskError(error)));
  return replying(described);
}
