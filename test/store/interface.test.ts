/*
 * Checks rules of the store's interface state: what asks before unsaved work is dropped, which
 * views and panels give way to one another, and how much is kept. scriptedStore supplies the
 * store, and a test calls actions through state() and reads the result through a fresh state().
 * Conditions that must hold beforehand are written straight into the store with setState.
 */
import {
  countPromptsWaitingElsewhere,
  formatPromptsWaiting,
} from "@renderer/store/workspaces/activity-slice";
import { expect, test, vi } from "vitest";
import { scriptedStore } from "./scripted-store";

const FILE = { kind: "code", name: "a.ts", path: "/a.ts", relativePath: "a.ts" } as const;

/**
 * The opening isn't awaited, yet the first report to the host already carries "a.ts", so the
 * target has to be set before the dirty flag.
 */
function storeWithUnsavedFile() {
  const setEditorDirty = vi.fn();
  const scripted = scriptedStore({ ui: { setEditorDirty } });
  void scripted.state().setPreviewTarget(FILE);
  scripted.state().setEditorDirty(true);
  return { ...scripted, setEditorDirty };
}

test("whatever would unmount the editor asks first", async () => {
  const { state } = storeWithUnsavedFile();
  // Neither call unmounts the editor: the panel stays on files, and a copy of the target counts as
  // the same file.
  expect(await state().setChatSidePanel("files")).toBe(true);
  expect(await state().setPreviewTarget({ ...FILE })).toBe(true);
  expect(state()).toMatchObject({ editorDirty: true, confirmRequest: null });

  // Both calls wait for an answer, so neither is awaited here. The second question displaces the
  // first, which resolves to false, and resolveConfirm(true) then answers only the closing.
  const toDiff = state().setChatSidePanel("diff");
  const closing = state().setPreviewTarget(null);
  expect(await toDiff).toBe(false);
  expect(state()).toMatchObject({ chatSidePanel: "files", editorDirty: true });
  state().resolveConfirm(true);
  expect(await closing).toBe(true);
  expect(state()).toMatchObject({ previewTarget: null, editorDirty: false, confirmRequest: null });
});

test("the host learns what is unsaved, the editor's file first", () => {
  const { state, store, setEditorDirty } = storeWithUnsavedFile();
  // Written without an action, this flag still causes a report, which therefore follows from the
  // change of state.
  store.setState({ groceryDraftDirty: true });
  state().setEditorDirty(false);
  store.setState({ groceryDraftDirty: false });
  state().setSettingsDraft({ autoScroll: false });
  state().clearSettingsDraft();
  expect(setEditorDirty.mock.calls).toEqual([
    [true, "a.ts"],
    [true, "a.ts"],
    [true, "Groceries"],
    [false, null],
    [true, "Settings"],
    [false, null],
  ]);
});

test("requests for the chat don't outlive it, and palette and search close each other", () => {
  const { state, store } = scriptedStore();
  store.setState({ currentView: "chat", composerFocusRequested: true, modelPickerOpen: true });
  state().setCurrentView("settings");
  expect(state()).toMatchObject({ composerFocusRequested: false, modelPickerOpen: false });
  state().requestModelSelectorOpen();
  expect(state()).toMatchObject({ currentView: "chat", modelPickerOpen: true });

  state().setWorkspaceSearch(true);
  state().setCommandPalette(true);
  // Closing the search, which is closed already, must not close the palette as well.
  state().setWorkspaceSearch(false);
  expect(state()).toMatchObject({ commandPaletteOpen: true, workspaceSearchOpen: false });
});

test("whatever shows a view brings it out from behind the workflow navigator", () => {
  const { state } = scriptedStore();
  state().setWorkflowPanelOpen(true);
  state().setCurrentView("settings");
  expect(state()).toMatchObject({ currentView: "settings", workflowPanelOpen: false });
  state().setWorkflowPanelOpen(true);
  state().insertPrompt("note");
  expect(state()).toMatchObject({ currentView: "chat", workflowPanelOpen: false });

  // The runs of one session stand beside the view.
  state().openWorkflowRunsForSession("s");
  state().setCurrentView("settings");
  expect(state().workflowPanelOpen).toBe(true);
});

test("a draft is kept while it has content and its workspace exists", () => {
  const { state } = scriptedStore();
  // A single space is content, so this draft stays; "gone" is no workspace of this store.
  state().saveComposerDraft("", { text: " ", attachments: [] });
  state().saveComposerDraft("gone", { text: "x", attachments: [] });
  expect(Object.keys(state().composerDrafts)).toEqual([""]);
  state().saveComposerDraft("", { text: "", attachments: [] });
  expect(state().composerDrafts).toEqual({});
});

test("prompt history and timeline keep their newest entries", () => {
  const { state, emit } = scriptedStore();
  // The 501 rounds record p0 to p500. Padded repeats and blanks add nothing, so the newest 200
  // begin at p301, and of 501 events only attempt 0 is dropped.
  for (let number = 0; number <= 500; number++) {
    for (const text of [`p${number}`, ` p${number} `, " "]) state().recordPrompt(text);
    emit({ type: "auto_retry_start", attempt: number });
  }
  expect([state().promptHistory.length, state().promptHistory[0]]).toEqual([200, "p301"]);
  expect([state().timelineEvents.length, state().timelineEvents[0]?.title]).toEqual([500, "Retry attempt 1"]);
});

test.each([
  ["text", "m1", "s1:m1"],
  ["text", undefined, "s1"],
  ["", "m1", null],
])("a note from %j and the message %s has the source %s", (text, messageId, source) => {
  const { state, store } = scriptedStore();
  store.setState({ sessionState: { sessionId: "s1" } });
  state().startNoteFromText(text, undefined, messageId);
  expect(state().noteDraftSource).toBe(source);
});

test("waiting prompts are counted outside the active workspace", () => {
  expect(formatPromptsWaiting(countPromptsWaitingElsewhere({ a: 5, b: 1 }, "a"))).toBe(
    "1 Oru prompt waiting",
  );
  // Without an active workspace both counts are added, 5 + 1 = 6, which also takes the plural.
  expect(formatPromptsWaiting(countPromptsWaitingElsewhere({ a: 5, b: 1 }, undefined))).toBe(
    "6 Oru prompts waiting",
  );
});
