// A program that changes the store in a folder without a pause until it is killed or a change fails.
// Whenever a change is confirmed, it prints the page or file, its revision and a word that this must hold from then on.
import { randomUUID } from "node:crypto";
import { mkdirSync, renameSync, rmSync, writeSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";

/** Makes the files large enough for a kill to fall inside a write. */
const BALLAST = "long ".repeat(4_000);
const PAGES = 5;

const confirm = (...words: (string | number)[]) => writeSync(1, `${words.join(" ")}\n`);

confirm("started");
const [, , folder = ""] = process.argv;
const copyFolder = join(folder, "copy");
const store = new WorkspaceContentService("busy", folder);
if (!store.snapshot().initialized) store.command({ type: "initialize", starter: "blank" });

// A kill between a new page and its plain file leaves none, which the user would settle like this.
store.tick();
for (const { id, revision, fileState } of store.snapshot().pages) {
  if (fileState === "conflict") throw new Error(`Nobody edited ${id}`);
  if (fileState === "ready") continue;
  const { diskDigest } = store.read(id);
  store.command({ type: "reconcile", id, expectedRevision: revision, action: "restore-saved", diskDigest });
}

function savePage(id: string): void {
  const word = randomUUID();
  const text = { title: id, body: `${BALLAST}${word}`, document: null };
  const page = store.snapshot().pages.find((entry) => entry.id === id);
  const { pages } = page
    ? store.command({ type: "save-page", id, expectedRevision: page.revision, blocks: [], ...text })
    : store.command({ type: "create-page", id, parentId: null, ...text });
  confirm(id, pages.find((entry) => entry.id === id)?.revision ?? "", word);
}

function importFile(): void {
  const word = randomUUID();
  store.ingest(word, `${word}.txt`, Buffer.from(`${BALLAST}${word}`), "asset", null);
  const item = store.snapshot().items.find(({ name }) => name.startsWith(word));
  confirm(item?.id ?? "", 1, word);
}

/** A restore that was killed must not stand in the way of the next one into the same folder. */
function restoreCopy(): void {
  mkdirSync(copyFolder, { recursive: true });
  const copy = new WorkspaceContentService("copy", copyFolder);
  if (!copy.snapshot().initialized) copy.restore(store.backup());
  for (const { id } of copy.snapshot().pages) copy.read(id);
  copy.close();
  const done = `${copyFolder}-${randomUUID()}`;
  renameSync(copyFolder, done);
  rmSync(done, { recursive: true });
}

for (let round = 0; ; round++) {
  savePage(`page-${round % PAGES}`);
  if (round % PAGES === 0) importFile();
  if (round % PAGES === 1) restoreCopy();
}
