import { Worker, type WorkerOptions } from "node:worker_threads";

/** What a thread answers to the request with that id. `code` is that of a refusal; other failures have only words. */
export type ThreadReply = { id: number } & ({ value: unknown } | Failure);

/** What a thread tells unasked. */
export interface ThreadNotice {
  notice: unknown;
}

/** Asks the thread to end, after all that was asked before. */
export const CLOSE = "close";

interface Failure {
  message: string;
  code?: string;
}

interface ThreadSettings extends WorkerOptions {
  /** Who is closed or has ended, in the message of a call without a reply. */
  name: string;
  failure?(reply: Failure): Error;
  onNotice?(notice: unknown): void;
}

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** Asks a thread of ours, which starts with the first call and carries them out in their order. */
export function createThreadClient<Request extends object>(script: string, settings: ThreadSettings) {
  const { name, failure = ({ message }) => new Error(message), onNotice, ...options } = settings;
  let thread: Worker | undefined;
  let isClosed = false;
  let lastId = 0;
  const waiting = new Map<number, Waiting>();

  function settle(reply: ThreadReply | ThreadNotice): void {
    if ("notice" in reply) {
      onNotice?.(reply.notice);
      return;
    }
    const caller = waiting.get(reply.id);
    waiting.delete(reply.id);
    if (waiting.size === 0) thread?.unref();
    if ("value" in reply) caller?.resolve(reply.value);
    else caller?.reject(failure(reply));
  }

  function start(): Worker {
    const started = new Worker(script, options);
    const end = (reason: unknown) => {
      if (thread !== started) return;
      thread = undefined;
      const error = reason instanceof Error ? reason : new Error(`${name} has ended.`);
      for (const { reject } of waiting.values()) reject(error);
      waiting.clear();
    };
    started.on("message", settle).on("error", end).on("exit", end);
    return started;
  }

  return {
    call(request: Request): Promise<unknown> {
      return new Promise((resolve, reject) => {
        if (isClosed) return reject(new Error(`${name} is closed.`));
        thread ??= start();
        thread.ref();
        const id = ++lastId;
        waiting.set(id, { resolve, reject });
        thread.postMessage({ ...request, id });
      });
    },
    close(): void {
      isClosed = true;
      thread?.postMessage(CLOSE);
    },
  };
}
