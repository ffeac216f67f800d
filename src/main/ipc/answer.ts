import { appLog } from "@main/log/app-log";
import type { IpcResult } from "@shared/ipc/ipc-result";

/** The short code by which the page's texts go, of an error that has one. */
type CodeOf = (error: unknown) => string | undefined;

type CodedError = abstract new (...args: never[]) => Error & { code: string };

const MESSAGE_CODE = /^[a-z-]{1,60}$/;

/** Knows the refusals of one kind. */
export const refusal =
  (type: CodedError): CodeOf =>
  (error) =>
    error instanceof type ? error.code : undefined;

/** For a group whose services refuse in several ways, always with the code as the message. */
export function messageCode(error: unknown): string | undefined {
  return error instanceof Error && MESSAGE_CODE.test(error.message) ? error.message : undefined;
}

/**
 * How a group of the content half's channels replies: with the value, or with the code of what was refused. Any other
 * failure, such as a full disk, goes to the log, and the page hears `fallback`.
 */
export function answering(codeOf: CodeOf, fallback: string) {
  return async <Value>(work: () => Value | Promise<Value>): Promise<IpcResult<Value>> => {
    try {
      return { ok: true, value: await work() };
    } catch (error) {
      const code = codeOf(error);
      if (code === undefined) appLog.warn("content", "A call failed", error);
      return { ok: false, error: code ?? fallback };
    }
  };
}
