import { randomUUID } from "node:crypto";
import { basename, extname } from "node:path";
import type { Shell } from "@main/shell/shell";
import { sha256 } from "@main/util/digest";
import { keptFileName } from "@main/util/file-name";
import { CONTENT_MODEL, MAX_BODY_BYTES, MAX_TITLE_LENGTH } from "@shared/content/content-model";
import { takenUp } from "@shared/content/taken-up";
import type { ContentSnapshot } from "@shared/content/types";
import { createUnanswered } from "@shared/util/unanswered";
import { utf8Length } from "@shared/util/utf8";
import { MAX_BACKUP_BYTES } from "./backup/backup-file";
import {
  type ContentErrorCode,
  contentErrorCode,
  refuseUnless,
  WorkspaceContentError,
} from "./content-error";
import { readPicked, savePickedOriginal } from "./picked-files";
import type { WorkspaceContentStore } from "./store/content-store";

/** In UTF-16, a text takes up to twice the room. */
const MAX_PAGE_FILE_BYTES = 2 * MAX_BODY_BYTES + 2;
/** By the first bytes of a text in another encoding than UTF-8. */
const MARKED_ENCODINGS = new Map([
  ["fffe", "utf-16le"],
  ["feff", "utf-16be"],
]);
const BACKUP_NAME = "workspace-content.backup.json";
/** With one of them in the proposed name, the system's dialog doesn't open there. */
const NO_WINDOWS_NAME = /[<>:"|?*]/g;
const MARKDOWN_FILE = { name: "Markdown", extensions: ["md", "markdown"] };
const JSON_FILE = { name: "JSON", extensions: ["json"] };
const MARKDOWN_SUFFIX = /\.(md|markdown)$/i;

/** Under its id, a store takes a picked file or page once. */
const askById = createUnanswered<string>();

/** The one that hands out stores; while a dialog is open, a workspace may get another one. */
interface Stores {
  workspaces(): { id: string; name: string }[];
  store(workspaceId: string): WorkspaceContentStore | Promise<WorkspaceContentStore>;
}

/** While the dialog stood open, the workspace may have gone, moved or signed in as somebody else. */
async function ensureCurrent(stores: Stores, store: WorkspaceContentStore, code: ContentErrorCode) {
  if ((await stores.store(store.workspaceId)) !== store) throw new WorkspaceContentError(code);
}

async function ensureInitialized(store: WorkspaceContentStore): Promise<ContentSnapshot> {
  const snapshot = await store.snapshot();
  if (!snapshot.initialized) throw new WorkspaceContentError("missing");
  return snapshot;
}

export async function openOriginal(
  shell: Shell,
  stores: Stores,
  store: WorkspaceContentStore,
  itemId: string,
): Promise<void> {
  if (!store.hosted) return shell.opener.revealFile(await store.openPath(itemId));
  const { name, contentBase64, digest } = await store.original(itemId);
  const bytes = Buffer.from(contentBase64, "base64");
  if (sha256(bytes) !== digest) throw new WorkspaceContentError("storage");
  const { items } = await store.snapshot();
  const kept = items.find(({ id }) => id === itemId);
  const ending = extname(kept?.originalName ?? kept?.path ?? "");
  // A file may be called anything, such as "Guide confirmation", but a saved one opens by its ending.
  const isComplete = name.toLowerCase().endsWith(ending.toLowerCase());
  const path = await shell.dialogs.save({ defaultPath: basename(isComplete ? name : name + ending) });
  if (!path) return;
  await ensureCurrent(stores, store, "access-removed");
  await savePickedOriginal(path, bytes);
}

export async function importFile(
  shell: Shell,
  stores: Stores,
  store: WorkspaceContentStore,
  subjectId: string | null,
): Promise<ContentSnapshot> {
  const snapshot = await ensureInitialized(store);
  const [path] = await shell.dialogs.open({ kind: "file" });
  if (!path) return snapshot;
  await ensureCurrent(stores, store, "conflict");
  const bytes = await readPicked(path, CONTENT_MODEL.maxAssetBytes);
  const name = keptFileName(basename(path));
  return askById([store.root, subjectId, name, sha256(bytes), takenUp(snapshot)], randomUUID, async (id) => {
    await store.ingest(id, name, bytes, "asset", subjectId);
    return store.snapshot();
  });
}

export async function importPage(
  shell: Shell,
  stores: Stores,
  store: WorkspaceContentStore,
  parentId: string | null,
): Promise<ContentSnapshot> {
  const snapshot = await ensureInitialized(store);
  const [path] = await shell.dialogs.open({ kind: "file", filters: [MARKDOWN_FILE] });
  if (!path) return snapshot;
  await ensureCurrent(stores, store, "conflict");
  const body = await readPageText(path);
  const title = basename(path).normalize().replace(MARKDOWN_SUFFIX, "").slice(0, MAX_TITLE_LENGTH);
  return askById([store.root, parentId, title, body, takenUp(snapshot)], randomUUID, async (id) =>
    store.command({ type: "create-page", id, parentId, title, body, document: null }),
  );
}

async function readPageText(path: string): Promise<string> {
  const bytes = await readPicked(path, MAX_PAGE_FILE_BYTES).catch((error) => {
    throw contentErrorCode(error) === "limit" ? new WorkspaceContentError("page-limit") : error;
  });
  const text = decodeText(bytes);
  // As in UTF-16 without its mark.
  refuseUnless(!text.includes("\0"), "no-text");
  refuseUnless(utf8Length(text) <= MAX_BODY_BYTES, "page-limit");
  return text;
}

/** Without a byte order mark, which is no part of what the page says. */
function decodeText(bytes: Buffer): string {
  const encoding = MARKED_ENCODINGS.get(bytes.toString("hex", 0, 2)) ?? "utf-8";
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    throw new WorkspaceContentError("no-text");
  }
}

/** False when the user cancelled. */
export async function backUpToFile(
  shell: Shell,
  stores: Stores,
  store: WorkspaceContentStore,
): Promise<boolean> {
  const workspace = stores.workspaces().find(({ id }) => id === store.workspaceId);
  // So that the backup of one workspace doesn't replace that of another.
  const name = workspace?.name.replaceAll(NO_WINDOWS_NAME, "-");
  const defaultPath = keptFileName([name, BACKUP_NAME].filter(Boolean).join(" "));
  const path = await shell.dialogs.save({ defaultPath, filters: [JSON_FILE] });
  if (!path) return false;
  await ensureCurrent(stores, store, "conflict");
  await savePickedOriginal(path, Buffer.from(await store.backup()));
  return true;
}

/** False when the user cancelled. Only an empty store takes a backup. */
export async function restoreFromFile(
  shell: Shell,
  stores: Stores,
  store: WorkspaceContentStore,
): Promise<boolean> {
  if ((await store.snapshot()).initialized) throw new WorkspaceContentError("conflict");
  const [path] = await shell.dialogs.open({ kind: "file", filters: [JSON_FILE] });
  if (!path) return false;
  await ensureCurrent(stores, store, "conflict");
  const text = (await readPicked(path, MAX_BACKUP_BYTES)).toString("utf8");
  try {
    await store.restore(text);
  } catch (error) {
    // That code speaks of what the user has entered.
    throw contentErrorCode(error) === "invalid" ? new WorkspaceContentError("no-backup") : error;
  }
  return true;
}
