import { errorMessage } from "@shared/util/errors";

/** The reply of a channel that reports a failure, in words for the user, instead of failing the call. */
export type Reply<Value = unknown> = ({ ok: true } & Value) | { ok: false; error: string };

/** The same where a file dialog comes first. */
export type DialogReply<Value = unknown> =
  | ({ ok: true } & Value)
  | { ok: false; canceled: true; error?: undefined }
  | { ok: false; canceled?: undefined; error: string };

/** Turns a rejection into such a reply. */
export function replying<Outcome>(call: Promise<Outcome>) {
  return call.catch((error: unknown): { ok: false; canceled?: undefined; error: string } => ({
    ok: false,
    error: errorMessage(error),
  }));
}
