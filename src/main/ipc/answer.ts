import type { IpcResult } from "@shared/ipc/ipc-result";

/** An error that carries the short code by which the page's texts go. */
interface Coded {
  code: string;
}

type CodedError = abstract new (...args: never[]) => Error & Coded;

/**
 * How a group of the content half's channels replies: with the value, or with the code of a refusal it knows. What it
 * doesn't know, such as a full disk, is told as `fallback`.
 */
export function answering(known: CodedError[], fallback: string) {
  return async <Value>(work: () => Value | Promise<Value>): Promise<IpcResult<Value>> => {
    try {
      return { ok: true, value: await work() };
    } catch (error) {
      const refusal = known.some((type) => error instanceof type) ? (error as Error & Coded) : null;
      return { ok: false, error: refusal?.code ?? fallback };
    }
  };
}
