/*
 * Measures the store of a workspace's pages and files at a size of 200 pages and 1,000 files. One
 * store is filled before the tests and shared by them, so what a test saves is there for those
 * after it. Saving and the look for outside edits are judged against plain code that does
 * comparable work, run in turn with the store; searches and backlinks have a fixed limit instead.
 */
import { lstatSync, readdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { pageBytes, publishPage } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import { transaction } from "@main/content/store/transaction";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { contentBacklinks } from "@main/references/backlinks";
import { searchContentReferences } from "@main/references/search-content";
import type { ContentReference } from "@shared/content/workspace-references";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { contentPage } from "@test/support/content";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { beforeAll, expect, it } from "vitest";
import { median, millisecondsOf } from "./timing";

const PAGES = 200;
const FILES = 1_000;
const ROUNDS = 15;

const store = new WorkspaceContentService("bench", tempDir());

/** About 50 KB as its plain file has it: the same text as Markdown and as blocks. */
function pageText(seed: string) {
  // A line repeats 28 characters seven times after its short label, so the 90 lines come to nearly
  // 19 KB, once in the body and once more in the blocks.
  const lines = Array.from(
    { length: 90 },
    (_, line) => `${seed} ${line}: ${"the hotel confirms the room ".repeat(7)}`,
  );
  const document = lines.map((text, line) => ({
    id: `b${line}`,
    type: "paragraph" as const,
    props: {},
    content: [{ type: "text" as const, text, styles: {} }],
    children: [],
  }));
  return { body: lines.join("\n\n"), document };
}

beforeAll(() => {
  store.command({ type: "initialize", starter: "blank" });
  for (let file = 0; file < FILES; file++) {
    store.ingest(
      `file-${file}`,
      `offer-${file}.txt`,
      Buffer.from(`offer ${file}`),
      "asset",
      file % 2 ? "home" : null,
    );
  }
  // All at once: one by one, they would take a minute.
  const pages = Array.from({ length: PAGES - 1 }, (_, index) =>
    contentPage(`page-${index}`, pageText(`page ${index}`)),
  );
  // The first revision of each page is kept in the same transaction that adds the pages to the
  // state; their plain files are published after it.
  transaction(store, "fill", (state) => {
    for (const page of pages) retain(store, page.id, 1, pageBytes(page), "user");
    state.pages.push(...pages);
  });
  for (const page of pages) publishPage(store, null, page);
});

/** Alternately, so that both meet the same moments of a busy machine. */
async function compare(ours: (round: number) => unknown, plain: (round: number) => unknown) {
  const [oursMs, plainMs]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    // The round number is passed on because a save needs new text and the right expected revision
    // each time.
    oursMs.push(await millisecondsOf(() => ours(round)));
    plainMs.push(await millisecondsOf(() => plain(round)));
  }
  return [median(oursMs), median(plainMs)] as const;
}

it("saves a page", async () => {
  const db = new Sqlite(join(tempDir(), "plain.sqlite"));
  // With WAL and full synchronisation, SQLite syncs the log at each commit, so the baseline pays
  // for durable writes too.
  db.exec(
    "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE state (id INTEGER PRIMARY KEY, data TEXT)",
  );
  db.prepare("INSERT INTO state VALUES (1, ?)").run(JSON.stringify(store.snapshot()));
  // The plain program keeps the whole state as JSON in a single row: it reads and parses it,
  // changes one page and writes everything back.
  const rewrite = db.transaction((round: number) => {
    const state = JSON.parse(db.prepare<[], string>("SELECT data FROM state").pluck().get() ?? "");
    Object.assign(state.pages[8], pageText(`round ${round}`));
    db.prepare("UPDATE state SET data = ?").run(JSON.stringify(state));
  });

  // The page starts at revision 1 and each save adds one, so round 0 expects 1 and round 14
  // expects 15. An earlier save of this page would break the sequence.
  const [saveMs, plainMs] = await compare(
    (round) =>
      store.command({
        type: "save-page",
        id: "page-7",
        expectedRevision: round + 1,
        title: "Page 7",
        blocks: [],
        ...pageText(`round ${round}`),
      }),
    (round) => rewrite.immediate(round),
  );
  console.info(`saving a page: ${saveMs.toFixed(0)} ms, a plain program ${plainMs.toFixed(0)} ms`);
  // Where the plain program needs 20 ms, the store may take up to 30 ms.
  expect(saveMs).toBeLessThanOrEqual(1.5 * plainMs);
});

it("looks for outside edits", async () => {
  // Folders and whatever lies under a path with ".zol" are left out. The count below makes sure
  // that the baseline looks at 1,200 files.
  const files = readdirSync(store.root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.parentPath.includes(".zol"))
    .map((entry) => join(entry.parentPath, entry.name));
  expect(files).toHaveLength(PAGES + FILES);
  // The tick has to report that nothing changed, so what is timed is the looking and not the
  // taking in of an edit.
  const [tickMs, statusMs] = await compare(
    () => expect(store.tick()).toBe(false),
    () => files.map((file) => lstatSync(file)),
  );
  console.info(
    `the regular look: ${tickMs.toFixed(1)} ms, the status of the same files ${statusMs.toFixed(1)} ms`,
  );
  expect(tickMs).toBeLessThanOrEqual(2 * statusMs);
});

it("finds references and backlinks", async () => {
  const projects = [{ id: "bench", name: "Bench", path: dirname(store.root) } as WorkspaceRecord];
  const registry = new WorkspaceContentRegistry(tempDir(), () => projects);
  // The mentions below and the query for backlinks are built from this same target, so that they
  // match.
  const target: ContentReference = {
    authority: "workspace-content",
    workspaceId: store.snapshot().contentWorkspaceId ?? "",
    itemId: "page-7",
    targetKind: "page",
    blockId: "",
    revision: 0,
  };
  const mention = {
    type: "reference" as const,
    props: { ...target, label: "Page 7", view: "inline" as const },
  };
  // One page gets 150 paragraphs with a mention in each. The backlinks must later number 150, so
  // they are counted by mention and not by page.
  const document = Array.from({ length: 150 }, (_, line) => ({
    id: `b${line}`,
    type: "paragraph" as const,
    props: {},
    content: [mention],
    children: [],
  }));
  const { revision } = store.snapshot().pages[9]!;
  store.command({
    type: "save-page",
    id: "page-9",
    expectedRevision: revision,
    title: "Index",
    body: "",
    blocks: [],
    document,
  });

  const search = (query: string) =>
    searchContentReferences(registry, { workspaceId: "bench", scope: "all", query });
  // The first search is timed by itself and reported without a limit, so that any work done once
  // does not weigh on the medians.
  const firstMs = await millisecondsOf(() => search("hotel"));
  const times = {
    everything: [] as number[],
    "common words": [] as number[],
    "a rare word": [] as number[],
    backlinks: [] as number[],
  };
  for (let round = 0; round < ROUNDS; round++) {
    times.everything.push(await millisecondsOf(() => search("")));
    times["common words"].push(await millisecondsOf(() => search("the hotel")));
    // Files are named offer-0.txt to offer-999.txt, so this query fits the name of just one.
    times["a rare word"].push(await millisecondsOf(() => search("offer-977")));
    times.backlinks.push(
      await millisecondsOf(async () =>
        expect((await contentBacklinks(registry, target)).items).toHaveLength(150),
      ),
    );
  }
  registry.close();
  console.info(`the first search after a start: ${firstMs.toFixed(0)} ms`);
  for (const [name, each] of Object.entries(times)) {
    console.info(`finding ${name}: ${median(each).toFixed(1)} ms`);
    expect(median(each)).toBeLessThan(20);
  }
});
