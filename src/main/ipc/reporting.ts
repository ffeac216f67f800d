import { replying } from "@shared/ipc/reply";

export const OK = { ok: true } as const;
export const CANCELED = { ok: false, canceled: true } as const;

/** For channels that report a failure in their reply. */
export function reporting<Reply>(action: () => Promise<Reply>) {
  return replying(action());
}
