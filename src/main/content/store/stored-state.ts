import { refuseUnless, WorkspaceContentError } from "@main/content/content-error";
import type { ContentSnapshot } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { databaseVersion } from "./database-version";
import { isReadableState, keepsToLimits, MAX_STATE_BYTES } from "./limits";
import type { StoreContext } from "./store-context";

/**
 * By the store's folder. A state that was refused would be refused again, and finding that out may take a second: it isn't
 * read anew before its database changes, however often somebody looks.
 */
const refusals = new Map<string, { version: string; error: WorkspaceContentError }>();

/** To be asked before anything is done with a store that takes long. */
export function refuseAgain({ root }: StoreContext): void {
  const last = refusals.get(root);
  if (last?.version === databaseVersion(root)) throw last.error;
}

/** What `open` makes of the state in the database; nothing while there is none. The folder may come from anybody. */
export function storedState(
  store: StoreContext,
  db: Database,
  open: (state: ContentSnapshot) => ContentSnapshot,
): ContentSnapshot | undefined {
  refuseAgain(store);
  const version = databaseVersion(store.root);
  const size = db.prepare<[], number>("SELECT octet_length(data) FROM state WHERE id = 1").pluck().get();
  if (size === undefined) return undefined;
  const text =
    size <= MAX_STATE_BYTES && db.prepare<[], string>("SELECT data FROM state WHERE id = 1").pluck().get();
  try {
    refuseUnless(text && isReadableState([Buffer.from(text)]), "model");
    const state = JSON.parse(text);
    refuseUnless(keepsToLimits(state), "model");
    return open(state);
  } catch (cause) {
    // Not even the shape of a state: refused like an unsound one.
    const error = cause instanceof WorkspaceContentError ? cause : new WorkspaceContentError("storage");
    refusals.set(store.root, { version, error });
    throw error;
  }
}

/**
 * Every change takes a few blocks of memory as large as the state. On Linux each would come from the system, which clears it
 * first, and that takes longer than the change. Blocks are kept for the next time once a larger one was given back: this
 * one, which nobody holds. It is never written to, and so costs nothing.
 */
const LARGEST_KEPT_BLOCK = 33_000_000;
Buffer.allocUnsafeSlow(LARGEST_KEPT_BLOCK);

/** SQLite takes bytes as they are, where it would encode a string once more. Somebody else's database may hold UTF-16. */
export function storeState(db: Database, texts: Buffer[]): void {
  const text = Buffer.concat(texts);
  const isUtf8 = db.pragma("encoding", { simple: true }) === "UTF-8";
  db.prepare(
    "INSERT INTO state (id, data) VALUES (1, CAST(? AS TEXT)) ON CONFLICT (id) DO UPDATE SET data = excluded.data",
  ).run(isUtf8 ? text : text.toString());
}
