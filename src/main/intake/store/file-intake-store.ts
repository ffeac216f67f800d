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

/** SQLite doesn't notice where the text of a batch was overwritten. */
const isUnreadable = (error: unknown): boolean => isDamage(error) || error instanceof SyntaxError;

/** A damaged one holds up no import: another takes its place. */
function openRecovered(file: string): IntakeStore {
  try {
    return openIntakeStore(file, recover);
  } catch (error) {
    if (!isUnreadable(error)) throw error;
    setAsideDatabase(file);
    return openIntakeStore(file, recover);
  }
}

function run({ file, name, args }: StoreRequest): unknown {
  const operation = OPERATIONS[name] as (store: IntakeStore, ...args: unknown[]) => unknown;
  const runIn = (store: IntakeStore) => store.db.transaction(() => operation(store, ...args))();
  const store = storeAt(file);
  const staged = new Map(store.staged);
  try {
    return runIn(store);
  } catch (error) {
    // Damage may show only where something is added. Until then, the imports that can be read go on.
    if (name !== "start" || !isDamage(error)) throw error;
    store.db.close();
    stores.delete(file);
    setAsideDatabase(file);
    return runIn(Object.assign(storeAt(file), { staged }));
  }
}

function answer(request: StoreRequest): ThreadReply {
  const { id } = request;
  try {
    return { id, value: run(request) };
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
