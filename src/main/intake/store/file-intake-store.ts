// The thread that keeps the documents: a batch may hold a hundred megabytes, and the host must not wait for the disk.
import { parentPort } from "node:worker_threads";
import { ZolReadError } from "@main/records/zol-read-error";
import { CLOSE, type ThreadReply } from "@main/util/thread-client";
import { errorMessage } from "@shared/util/errors";
import { type IntakeStore, openIntakeStore } from "./database";
import { recover } from "./lifecycle";
import { OPERATIONS, type StoreRequest } from "./operations";

const stores = new Map<string, IntakeStore>();

function storeAt(file: string): IntakeStore {
  const known = stores.get(file);
  if (known) return known;
  const store = openIntakeStore(file);
  recover(store);
  stores.set(file, store);
  return store;
}

function answer({ id, file, name, args }: StoreRequest): ThreadReply {
  try {
    const store = storeAt(file);
    const run = OPERATIONS[name] as (store: IntakeStore, ...args: unknown[]) => unknown;
    return { id, value: store.db.transaction(() => run(store, ...args))() };
  } catch (error) {
    const code = error instanceof ZolReadError ? error.code : undefined;
    return { id, code, message: errorMessage(error) };
  }
}

function close(): void {
  for (const { db } of stores.values()) db.close();
  parentPort?.close();
}

parentPort?.on("message", (request: StoreRequest | typeof CLOSE) => {
  if (request === CLOSE) return close();
  const reply = answer(request);
  // A document moves to the host, where a copy would take its time.
  const moved =
    "value" in reply && reply.value instanceof Uint8Array ? [reply.value.buffer as ArrayBuffer] : [];
  parentPort?.postMessage(reply, moved);
});
