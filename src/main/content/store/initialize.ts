import { randomUUID } from "node:crypto";
import { mkdirSync, readdirSync } from "node:fs";
import { WorkspaceContentError } from "@main/content/content-error";
import { buildTravelPages } from "@shared/content/travel-pages";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { openStore, setAsideDamaged } from "./database";
import { MARKER_FILE, MARKER_TEXT, MODEL_FILE, MODEL_TEXT } from "./model-files";
import { pageBytes, pageFile } from "./page-files";
import { createStatusLookup, storePath } from "./paths";
import { publish } from "./publish";
import { retain } from "./revisions";
import { readState } from "./state";
import type { StoreContext } from "./store-context";
import { isTemporaryFile, writeStoreFile } from "./store-files";
import { tick } from "./tick";

/** Makes the folder, the database and the first pages of a store. A first start that was cut short is gone on with. */
export function initialize(store: StoreContext, starter: ContentSnapshot["starter"]): void {
  const { initialized, isDatabaseLost } = readState(store);
  if (initialized) throw new WorkspaceContentError("conflict");
  if (isDatabaseLost) throw new WorkspaceContentError("database-lost");
  openNewStore(store);
  publish(store, "initialize", (state) => {
    // Another process may have been faster.
    if (state.initialized) throw new WorkspaceContentError("conflict");
    state.initialized = true;
    state.contentWorkspaceId = randomUUID();
    state.starter = starter;
    state.pages =
      starter === "travel" ? travelPages(store, state.contentWorkspaceId) : [blankHome(store.now())];
    for (const page of state.pages) retain(store, page.id, page.revision, pageBytes(page), "user");
    return state.pages.map((page) => pageFile(store, null, page));
  });
  tick(store);
}

/** Makes the folder and the database, and opens them, unless an earlier call came that far. */
export function openNewStore(store: StoreContext): void {
  if (store.db) return;
  if (isForeignFolder(store)) throw new WorkspaceContentError("path");
  mkdirSync(storePath(store, ".zol/state"), { recursive: true, mode: 0o700 });
  setAsideDamaged(store);
  writeStoreFile(store, MARKER_FILE, MARKER_TEXT, null);
  writeStoreFile(store, MODEL_FILE, MODEL_TEXT, null);
  openStore(store);
}

/**
 * A folder without marker is ours only when a first start, or a switch to a branch without the store, left nothing but
 * empty folders in it.
 */
function isForeignFolder(store: StoreContext): boolean {
  const statusOf = createStatusLookup(store);
  if (statusOf(MARKER_FILE) || !statusOf("")) return false;
  if (readdirSync(store.root).some((name) => name !== ".zol")) return true;
  const entries = readdirSync(store.root, { recursive: true, withFileTypes: true });
  const isLeftOver = (name: string) => isTemporaryFile(name) || name === ".gitignore";
  return entries.some((entry) => !entry.isDirectory() && !isLeftOver(entry.name));
}

const travelPages = (store: StoreContext, contentWorkspaceId: string): ContentPage[] =>
  buildTravelPages(
    {
      id: "home",
      template: "workspace",
      parentId: null,
      title: t("travelPages.label_workspace"),
      fullTrip: false,
    },
    contentWorkspaceId,
    store.now(),
    t,
  );

const blankHome = (now: number): ContentPage => ({
  id: "home",
  parentId: null,
  trashRootId: null,
  revision: 1,
  title: "Workspace",
  body: "",
  document: null,
  blocks: ["brief", "documents"],
  format: "page-json",
  tags: [],
  isPrompt: false,
  isTemplate: false,
  source: null,
  createdAt: now,
  updatedAt: now,
  libraryBinding: null,
  recordBinding: null,
  operational: null,
  queryViews: [],
  fileState: "ready",
});
