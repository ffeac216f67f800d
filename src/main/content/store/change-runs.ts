import { isDeepStrictEqual } from "node:util";
import { runCommand } from "@main/content/commands/run-command";
import { WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import { type ContentCommand, validContentCommand } from "@shared/content/content-command";
import type { ChangeRun, ContentPage, PageEffect } from "@shared/content/types";
import { canonicalChange } from "@shared/util/canonical";
import type { Database } from "better-sqlite3";
import { emptyLog } from "./database";
import { scan } from "./outside-edits";
import { publishPage } from "./page-files";
import { readState, stateToReturnTo } from "./state";
import { database, hasTable, type StoreContext } from "./store-context";

const MAX_COMMANDS = 50;
const ALLOWED_TYPES = ["create-page", "save-page", "move-page", "bind-record", "trash-page", "restore-page"];

/** A run that the user approved, by the digest of its preview. */
interface Approval {
  id: string;
  digest: string;
}

/**
 * Carries out page commands as one change. Without an approval this is a preview: a real run, taken back at its end.
 * With one, the run stays only when it does exactly what the preview showed, and its id is used up.
 */
export function runChanges(store: StoreContext, commands: ContentCommand[], approval?: Approval): ChangeRun {
  if (!store.db || store.proposalBatch || !areAllowed(commands)) throw new WorkspaceContentError("invalid");
  scan(store);
  if (!approval) return carryOut(store, commands);
  const run = appliedChanges(store, approval.id) ?? carryOut(store, commands, approval);
  if (run.digest !== approval.digest) throw new WorkspaceContentError("conflict");
  publishRun(store, run);
  return run;
}

/** The run that was applied under this id. */
export function appliedChanges({ db }: StoreContext, id: string): ChangeRun | null {
  if (!db || !hasTable(db, "proposal_batches")) return null;
  const data = db.prepare<[string], string>("SELECT data FROM proposal_batches WHERE id = ?").pluck().get(id);
  return data === undefined ? null : JSON.parse(data);
}

const areAllowed = (commands: unknown): boolean =>
  Array.isArray(commands) &&
  commands.length >= 1 &&
  commands.length <= MAX_COMMANDS &&
  commands.every((command) => validContentCommand(command) && ALLOWED_TYPES.includes(command.type));

function carryOut(store: StoreContext, commands: ContentCommand[], approval?: Approval): ChangeRun {
  const db = database(store);
  const returnToState = stateToReturnTo(db);
  let isApplied = false;
  store.proposalBatch = true;
  try {
    db.exec("BEGIN IMMEDIATE");
    const before = readState(store).pages;
    for (const command of commands) runCommand(store, command);
    const run = describeRun(commands, before, readState(store).pages);
    if (approval?.digest === run.digest) {
      rememberRun(db, approval.id, run);
      db.exec("COMMIT");
      isApplied = true;
      emptyLog(db);
    }
    return run;
  } finally {
    if (db.inTransaction) db.exec("ROLLBACK");
    if (!isApplied) returnToState();
    store.proposalBatch = false;
  }
}

function rememberRun(db: Database, id: string, run: ChangeRun): void {
  db.exec(
    "CREATE TABLE IF NOT EXISTS proposal_batches (id TEXT PRIMARY KEY, digest TEXT NOT NULL, data TEXT NOT NULL)",
  );
  const insert = db.prepare("INSERT INTO proposal_batches (id, digest, data) VALUES (?, ?, ?)");
  insert.run(id, run.digest, JSON.stringify(run));
}

/** Times are left out of what is compared, so that a preview and a later run of the same commands agree. */
export function shapeOf(page: ContentPage | null): Partial<ContentPage> | null {
  if (!page) return null;
  const { createdAt, updatedAt, ...shape } = page;
  return shape;
}

function describeRun(commands: ContentCommand[], before: ContentPage[], after: ContentPage[]): ChangeRun {
  const old = new Map(before.map((page) => [page.id, page]));
  const effects = after.flatMap((page): PageEffect[] => {
    const previous = old.get(page.id) ?? null;
    if (isDeepStrictEqual(shapeOf(previous), shapeOf(page))) return [];
    const beforeNextId = previous && nextSibling(before, previous);
    return [{ before: previous, after: page, beforeNextId, afterNextId: nextSibling(after, page) }];
  });
  const shapes = effects.map((effect) => ({
    ...effect,
    before: shapeOf(effect.before),
    after: shapeOf(effect.after),
  }));
  return { commands, effects, digest: sha256(canonicalChange({ commands, effects: shapes })) };
}

/** The page that it stands before. */
export function nextSibling(pages: ContentPage[], page: ContentPage): string | null {
  const later = pages.slice(pages.indexOf(page) + 1);
  return later.find(({ parentId, trashRootId }) => parentId === page.parentId && !trashRootId)?.id ?? null;
}

/** Writes the plain files of an applied run; a page that was changed again since has its own. */
function publishRun(store: StoreContext, { effects }: ChangeRun): void {
  const current = (id: string) => readState(store).pages.find((page) => page.id === id);
  for (const { before, after } of effects) {
    if (current(after.id)?.revision === after.revision) publishPage(store, before, after);
  }
  scan(store);
  if (effects.some(({ after }) => current(after.id)?.fileState !== "ready")) {
    throw new WorkspaceContentError("conflict");
  }
}
