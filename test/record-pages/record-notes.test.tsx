// @vitest-environment happy-dom

import { readDraft, writeDraft } from "@renderer/content/drafts";
import { RecordNotes } from "@renderer/record-pages/record-notes";
import { LastReads, LastReadsContext } from "@renderer/records/last-reads";
import type { ContentCommand } from "@shared/content/content-command";
import { textMark } from "@shared/content/text-mark";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { createEmitter } from "@shared/util/emitter";
import { contentPage, contentSnapshot } from "@test/support/content";
import { entityOf, recordModel, travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

vi.mock("@renderer/pages/workspace-content-panel", () => ({
  WorkspaceContentPanel: ({ pageId }: { pageId: string }) => <p>Page {pageId}</p>,
}));

/**
 * The title is longer than a page title may be here: of its 200 letters the first test expects 180
 * in the command.
 */
const project = tripRecord({ reference: recordReference("project", "1"), title: "A".repeat(200) });
const generic = recordModel([entityOf("project")]);

/**
 * Revision 3 comes back as `expectedRevision` in the commands that change an existing page.
 */
const page = (id: string, fields: Partial<ContentPage> = {}) => contentPage(id, { revision: 3, ...fields });

/** A store with these pages, which accepts every command unless told to refuse. */
function scriptContent(pages: ContentPage[], fields: Partial<ContentSnapshot> = {}) {
  // Each answer, to a read or to a command, carries a higher revision than the one before, even
  // when the pages are the same.
  let revision = 1;
  const store = contentSnapshot({ workspaceId: "ws", pages, ...fields });
  const snapshot = () => ({ ok: true as const, value: { ...store, revision: revision++ } });
  const changed = createEmitter<[string]>();
  const get = vi.fn(async () => snapshot());
  const command = vi.fn(async (_: string, sent: ContentCommand) => {
    // This is the one command that changes the scripted store. The others are accepted but leave
    // the pages as they were, so a page that was just linked still reads as free.
    if (sent.type === "initialize") store.initialized = true;
    // The cast widens the result, so that a test can queue a refusal with `ok: false` in place of
    // a snapshot.
    return snapshot() as { ok: boolean };
  });
  // The bridge has to be in place before anything is rendered, so a test calls `scriptContent`
  // ahead of `show`. The `zol` part accepts listeners but doesn't call them.
  vi.stubGlobal("oruDesktop", {
    content: { get, command, onChanged: changed.on },
    zol: { onChanged: () => () => {} },
  });
  return { get, command, sent: () => command.mock.calls.map(([, sent]) => sent), changed };
}

async function show(record = project, model = generic, lastReads: LastReads | null = null) {
  // The awaited `act` lets the first read, and what follows from it, settle before a test looks at
  // the screen.
  await act(async () =>
    renderWithTexts(
      <LastReadsContext value={lastReads}>
        <RecordNotes workspaceId="ws" model={model} record={record} />
      </LastReadsContext>,
    ),
  );
}
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

beforeEach(() => localStorage.clear());
// The notes are unmounted while the scripted bridge still exists, and the globals are restored
// after that.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

test("the first notes begin the store, and a page of the record's name", async () => {
  const { sent } = scriptContent([], { initialized: false });
  await show();
  await press(t("zol.addNotes"));
  // Matching against an array also checks its length: exactly two commands, with the store begun
  // before the page is created in it.
  expect(sent()).toMatchObject([
    { type: "initialize", starter: "blank" },
    { type: "create-page", parentId: null, title: "A".repeat(180), recordBinding: project.reference },
  ]);
});

test("a page that belongs to nothing can become the record's, with what was typed into it", async () => {
  const free = page("free");
  const { sent } = scriptContent([
    free,
    page("trashed", { trashRootId: "trashed" }),
    page("taken", { recordBinding: recordReference("project", "2") }),
  ]);
  // The key names the workspace, the store and the page. For a hosted store the JSON of `hosted`
  // takes the place of the workspace id, as in the notebook test below.
  const typed = "content-draft:ws:store:free";
  // `baseText` marks the text that the draft was begun on. Here it is the mark of the page as it
  // stands, so the draft may follow the page through the link.
  writeDraft(typed, { ...free, body: "Typed, not saved yet", baseText: textMark(free) });
  await show();
  const choice = screen.getByRole("combobox", { name: t("zol.existingPage") });
  // Neither the page in the trash nor the one bound to project 2 is offered. The empty value is
  // the entry for no choice.
  expect(Array.from(choice.querySelectorAll("option"), ({ value }) => value)).toEqual(["", "free"]);
  fireEvent.change(choice, { target: { value: "free" } });
  await press(t("zol.linkPage"));
  expect(sent()).toEqual([
    { type: "bind-record", id: "free", expectedRevision: 3, reference: project.reference },
  ]);
  // Linking makes a new revision of the page, 3 + 1 = 4. The draft has to move to that revision
  // and to the mark of the bound page, or it would look as if it were based on an older text. What
  // was typed stays.
  const baseText = textMark({ ...free, recordBinding: project.reference });
  expect(readDraft(typed)).toMatchObject({ revision: 4, baseText, body: "Typed, not saved yet" });

  // Typed on another branch, it would replace the text of this one.
  const elsewhere = { ...free, baseText: textMark({ ...free, body: "theirs" }) };
  // The mark now belongs to another body, so the link must leave the draft exactly as it was, with
  // revision 3. The button can be pressed again because the scripted store didn't keep the first
  // link.
  writeDraft(typed, elsewhere);
  await press(t("zol.linkPage"));
  expect(readDraft(typed)).toEqual(elsewhere);
});

test("a page in the trash is only pointed to", async () => {
  scriptContent([page("notes", { trashRootId: "notes", recordBinding: project.reference }), page("free")]);
  await show();
  // The record has its page, although that is in the trash. So neither a new page nor the free one
  // is offered, either of which would give the record a second page.
  screen.getByText(t("zol.notesTrashed"));
  expect(screen.queryByRole("button", { name: t("zol.addNotes") })).toBeNull();
  expect(screen.queryByRole("combobox")).toBeNull();
});

test("a trip's notebook is prepared once, without touching pages that hold drafts", async () => {
  const trip = tripRecord();
  const pages = [
    page("root", { recordBinding: trip.reference }),
    page("local"),
    page("hosted"),
    page("plain"),
  ];
  const hosted = { origin: "https://example.com" } as ContentSnapshot["hosted"];
  const { command, sent, changed, get } = scriptContent(pages, { hosted });
  // Drafts are looked for under the workspace id and under the hosted key. An empty object is
  // enough: here it is the presence of the entry that protects the page. The page `plain` has no
  // entry and must be missing from the list below.
  localStorage.setItem("content-draft:ws:store:local", "{}");
  localStorage.setItem(`content-draft:${JSON.stringify(hosted)}:store:hosted`, "{}");
  // Just the first command is refused, and the ones after it are accepted again.
  command.mockResolvedValueOnce({ ok: false, error: "conflict" } as { ok: boolean });

  await show(trip, travelModel());
  screen.getByText(t("workspaceHub.notesError"));
  screen.getByText(/^Your notes page is in Trash/);
  // A change in another workspace causes no new read, so the count stays at 1.
  await act(async () => changed.emit("another"));
  expect(get).toHaveBeenCalledTimes(1);

  // The workspace's own id and an empty id both lead to a new read: 1 + 2 = 3.
  for (const id of ["ws", ""]) await act(async () => changed.emit(id));
  expect(get).toHaveBeenCalledTimes(3);
  expect(screen.queryByText(t("workspaceHub.notesError"))).toBeNull();
  const preparation = {
    type: "prepare-trip-notebook",
    id: "root",
    expectedRevision: 3,
    protectedPageIds: ["local", "hosted"],
  };
  // The first is the attempt that was refused, the second its repetition after a new read. Once
  // that is accepted, the remaining change sends no third.
  expect(sent()).toEqual([preparation, preparation]);
});

test("in an outage a trip's notebook is there as it was last read, and nothing is sent that would stay unanswered", async () => {
  const trip = tripRecord();
  const hosted = { origin: "https://example.com" } as ContentSnapshot["hosted"];
  const { get, sent } = scriptContent([page("root", { recordBinding: trip.reference })], { hosted });
  // Both renderings get this same object. It outlives the `cleanup` between them and is how the
  // second one can show what the first one read.
  const lastReads = new LastReads();
  await show(trip, travelModel(), lastReads);
  expect(sent()).toHaveLength(1);
  cleanup();

  // From here on reads fail, while commands would still be accepted. That the count stays at 1
  // therefore shows that no preparation was sent again.
  get.mockResolvedValue({ ok: false, error: "offline" } as never);
  await show(trip, travelModel(), lastReads);
  screen.getByText(t("workspaceHub.notesError"));
  // The error stands beside the notebook of the last read, so the page must not look as if it were
  // still loading.
  expect(screen.queryByText(t("workspaceHub.loading"))).toBeNull();
  screen.getByText(t("recordNotebook.notesLater"));
  expect(screen.queryByText(/^Your notes page is in Trash/)).toBeNull();
  expect(sent()).toHaveLength(1);
});
