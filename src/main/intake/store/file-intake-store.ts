// The thread that keeps the documents: a batch may hold a hundred megabytes, and the host must not wait for the disk.
import { parentPort } from "node:worker_threads";
import { ZolReadError } from "@main/records/zol-read-error";
import { isDamage, setAsideDatabase } from "@main/storage/damaged-database";
import { damagedFiles } from "@main/storage/damaged-files";
import { CLOSE, type ThreadNotice, type ThreadReply } from "@main/util/thread-client";
import { errorMessage } from "@shared/util/errors";
import { type IntakeStore, openIntakeStore } from "./database";
import { recover } from "./lifecycle";
import { OPERATIONS, type StoreRequest } from "./operations";

const stores = new Map<string, IntakeStore>();

function storeAt(file: string): IntakeStore {
  const known = stores.get(file);
  if (known) return known;
  const store = openRecovered(file);
  stores.set(file, store);
  return store;
}

/** A damaged one holds up no import: another takes its place. */
function openRecovered(file: string): IntakeStore {
  try {
    return openIntakeStore(file, recover);
  } catch (error) {
    if (!isDamage(error)) throw error;
    setAsideDatabase(file);
    return openIntakeStore(file, recover);
  }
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

damagedFiles.on((...files) => parentPort?.postMessage({ notice: files } satisfies ThreadNotice));
parentPort?.on("message", (request: StoreRequest | typeof CLOSE) => {
  if (request === CLOSE) return close();
  const reply = answer(request);
  // A document moves to the host, where a copy would take its time.
  const moved =
    "value" in reply && reply.value instanceof Uint8Array ? [reply.value.buffer as ArrayBuffer] : [];
  parentPort?.postMessage(reply, moved);
});
