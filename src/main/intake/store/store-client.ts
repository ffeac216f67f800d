import { Worker } from "node:worker_threads";
import { ZolReadError } from "@main/records/zol-read-error";
import { resourcePath } from "@main/util/installation";
import type {
  CLOSE,
  OperationArgs,
  OperationName,
  OperationResult,
  StoreReply,
  StoreRequest,
} from "./operations";

/** Asks the store of one workspace. The calls are carried out in the order in which they are made. */
export type AskStore = <Name extends OperationName>(
  name: Name,
  ...args: OperationArgs<Name>
) => Promise<OperationResult<Name>>;

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** The stores of all workspaces, in one thread that starts with the first call. */
export function createStoreClient() {
  let thread: Worker | undefined;
  let isClosed = false;
  let lastId = 0;
  const waiting = new Map<number, Waiting>();

  function settle(reply: StoreReply): void {
    const caller = waiting.get(reply.id);
    waiting.delete(reply.id);
    if (waiting.size === 0) thread?.unref();
    if ("value" in reply) caller?.resolve(reply.value);
    else caller?.reject(reply.code ? new ZolReadError(reply.code) : new Error(reply.message));
  }

  function start(): Worker {
    const started = new Worker(resourcePath("file-intake-store.js"));
    const end = (reason: unknown) => {
      if (thread !== started) return;
      thread = undefined;
      const error = reason instanceof Error ? reason : new Error("The store of documents has ended.");
      for (const { reject } of waiting.values()) reject(error);
      waiting.clear();
    };
    started.on("message", settle).on("error", end).on("exit", end);
    return started;
  }

  function call(request: Omit<StoreRequest, "id">): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (isClosed) return reject(new Error("The store of documents is closed."));
      thread ??= start();
      thread.ref();
      const id = ++lastId;
      waiting.set(id, { resolve, reject });
      thread.postMessage({ ...request, id } satisfies StoreRequest);
    });
  }

  return {
    storeAt:
      (file: string): AskStore =>
      (name, ...args) =>
        call({ file, name, args }) as Promise<never>,
    close(): void {
      isClosed = true;
      thread?.postMessage("close" satisfies typeof CLOSE);
    },
  };
}
