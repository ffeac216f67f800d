// @vitest-environment happy-dom

import { useNotePickerShortcut, useSearchShortcut } from "@renderer/shortcuts/fixed-keys";
import { useShortcutDispatcher } from "@renderer/shortcuts/use-shortcut-dispatcher";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { noteOpenForm } from "@renderer/util/open-forms";
import { onVoiceShortcut } from "@renderer/voice/voice-shortcuts";
import { DEFAULT_KEYBOARD_SHORTCUTS } from "@shared/shortcuts/keyboard-shortcuts";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";

const store = useAppStore.getState;

/**
 * Mounts the fixed keys and the dispatcher together, as they compete for the same presses. The two
 * paragraphs are targets in which presses must be ignored.
 */
function Page() {
  useNotePickerShortcut();
  useSearchShortcut();
  useShortcutDispatcher();
  return (
    <>
      <p data-shortcut-recorder>recorder</p>
      <p role="dialog" aria-modal>
        dialog
      </p>
    </>
  );
}

/** Control with a letter, or with a key given by its code. */
function press(key: string, more: KeyboardEventInit = {}, target: Element = document.body) {
  // A single letter gives its code, so "k" becomes KeyK, and a longer name serves as both key and
  // code. What is in `more` is spread last and can replace either, or the Control key.
  const code = key.length === 1 ? `Key${key.toUpperCase()}` : key;
  fireEvent.keyDown(target, { key, code, ctrlKey: true, ...more });
}

beforeEach(() => {
  // This must be in place before Page is rendered. On linux, Mod means Control, the key that press
  // holds down.
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    voice: { onShortcut: () => () => {} },
    ui: { setEditorDirty: () => {} },
  });
  // Both stores live as long as the module, so they are set back here, or one test's open panels
  // would carry over to the next.
  useAppStore.setState({ ...useAppStore.getInitialState(), customModelsEdited: true });
  useConversationPresentation.setState({ technicalDetails: false });
  render(<Page />);
});
afterEach(cleanup);

// The second row has the letters of the same keys in a Russian layout. The codes stay the same, so
// a match on the letter alone would fail. Each press is checked for what it closes as well as for
// what it opens.
test.each([
  ["k", "K", "P"],
  ["л", "Л", "З"],
])("the fixed keys %s, %s and %s win over the same combinations in the map, and act once", (k, K, P) => {
  press(k, { code: "KeyK" });
  expect(store()).toMatchObject({ workspaceSearchOpen: true, commandPaletteOpen: false });
  press(K, { code: "KeyK", shiftKey: true });
  expect(store()).toMatchObject({ workspaceSearchOpen: false, commandPaletteOpen: true });
  press(P, { code: "KeyP", shiftKey: true });
  expect(store().notePickerOpen).toBe(true);
});

test("a key that types a plus changes the size, unless the user has chosen it", () => {
  // fireEvent returns false when a listener has called preventDefault, so true means that the
  // press is left to the browser or application.
  const isLeft = (key: string) =>
    fireEvent.keyDown(document.body, { key, code: "BracketRight", ctrlKey: true });
  expect([isLeft("+"), isLeft("]")]).toEqual([true, false]);
  // The same physical key is now bound to the sidebar, and nextSession is cleared so that it can't
  // claim the key too. With an explicit choice, even a plus goes to the shortcut.
  const chosen = { sidebar: "Mod+BracketRight", nextSession: null };
  store().setSettingsDraft({ shortcuts: { ...DEFAULT_KEYBOARD_SHORTCUTS, ...chosen } });
  expect(isLeft("+")).toBe(false);
});

test("the fixed keys give way to what the user has chosen", () => {
  // Each fixed key meets one change: Shift+K now belongs to the sidebar, the palette has moved to
  // Alt+K, and the notes have no key at all, so Shift+P must do nothing.
  const chosen = { sidebar: "Mod+Shift+K", commandPalette: "Mod+Alt+K", notes: null };
  store().setSettingsDraft({ shortcuts: { ...DEFAULT_KEYBOARD_SHORTCUTS, ...chosen } });
  press("K", { shiftKey: true });
  press("P", { shiftKey: true });
  expect(store()).toMatchObject({ sidebarOpen: false, commandPaletteOpen: false, notePickerOpen: false });
  press("k", { altKey: true });
  expect(store()).toMatchObject({ commandPaletteOpen: true, workspaceSearchOpen: false });
});

test("no search opens above a form, whose text would go with the view behind it", () => {
  // noteOpenForm counts as an open form until the function it returns is called. The press after
  // that shows that the form was what held the search back.
  const closeForm = noteOpenForm();
  press("k");
  press("K", { shiftKey: true });
  press("P", { shiftKey: true });
  expect(store()).toMatchObject({
    workspaceSearchOpen: false,
    commandPaletteOpen: false,
    notePickerOpen: false,
  });
  closeForm();
  press("k");
  expect(store().workspaceSearchOpen).toBe(true);
});

test("on the welcome screen no key opens what would only appear with the first workspace", () => {
  useAppStore.setState({ workspacesLoaded: true });
  // The whole state is compared, so a key that changes anything at all fails the test, not just
  // one that opens a panel.
  const before = store();
  press("k");
  press("K", { shiftKey: true });
  press("P", { shiftKey: true });
  press("Backquote");
  press("Comma");
  expect(store()).toEqual(before);
  // One workspace is enough to make the same key work, so the earlier presses failed for want of
  // it.
  useAppStore.setState({ workspaces: [{ id: "a" } as WorkspaceRecord] });
  press("k");
  expect(store().workspaceSearchOpen).toBe(true);
});

// The sidebar starts open. Control with B, its default, must leave it open while the draft is
// unsaved, and J must close it.
test("an unsaved binding is in force, and replaces the old one", () => {
  store().setSettingsDraft({ shortcuts: { ...DEFAULT_KEYBOARD_SHORTCUTS, sidebar: "Ctrl+J" } });
  press("b");
  expect(store().sidebarOpen).toBe(true);
  press("j");
  expect(store().sidebarOpen).toBe(false);
});

test("repeats, compositions, recorded presses and presses in a dialog do nothing", () => {
  press("Comma", { repeat: true });
  press("Comma", { isComposing: true });
  press("Comma", {}, screen.getByText("recorder"));
  press("Comma", {}, screen.getByText("dialog"));
  expect(store().currentView).toBe("home");
  // The same key without any of the hindrances opens the settings, so the four presses before it
  // were really held back.
  press("Comma");
  expect(store().currentView).toBe("settings");
});

test("a panel that is open out of sight is shown, not closed", () => {
  // The terminal is marked open while another view is shown. The first press brings the chat and
  // its details forward, and only the second, with the terminal in sight, closes it.
  useAppStore.setState({ terminalOpen: true });
  press("Backquote");
  expect(store()).toMatchObject({ currentView: "chat", terminalOpen: true });
  expect(useConversationPresentation.getState().technicalDetails).toBe(true);
  press("Backquote");
  expect(store().terminalOpen).toBe(false);
});

test("the model selector, which the calm chat lacks, comes with the technical details", () => {
  press("M", { shiftKey: true });
  expect(store()).toMatchObject({ currentView: "chat", modelPickerOpen: true });
  expect(useConversationPresentation.getState().technicalDetails).toBe(true);
});

test("a shortcut that begins a character by its number in a field ends that, and is done", async () => {
  useAppStore.setState({ currentView: "chat" });
  useConversationPresentation.setState({ technicalDetails: true });
  // The field is outside Page, so cleanup wouldn't remove it.
  const field = document.body.appendChild(document.createElement("textarea"));
  onTestFinished(() => field.remove());
  field.focus();
  const onBlur = vi.fn();
  field.addEventListener("blur", onBlur);
  const codesHeard: number[] = [];
  field.addEventListener("keydown", ({ keyCode }) => codesHeard.push(keyCode));
  // Key code 229 with the key "Process" is how a browser reports a press that an input method has
  // taken, so only `code` tells which key it was.
  const begin = { key: "Process", shiftKey: true, keyCode: 229 };
  // Of these, one composes already, and the other is no shortcut.
  press("U", { ...begin, code: "KeyU", isComposing: true }, field);
  press("Y", { ...begin, code: "KeyY" }, field);
  expect(onBlur).not.toHaveBeenCalled();

  // The review is compared with its own earlier state, so the test doesn't depend on how it
  // starts. The change comes later than the press, hence the wait.
  const { reviewOpen } = store();
  press("U", { ...begin, code: "KeyU" }, field);
  expect(onBlur).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(store().reviewOpen).toBe(!reviewOpen));
  expect(document.activeElement).toBe(field);
  // The field itself hears the one press that is left.
  expect(codesHeard).toEqual([229, 229, 0]);
});

test("only the second press asks to commit", () => {
  press("H", { shiftKey: true });
  expect(store()).toMatchObject({ currentView: "diff", diffShortcutRequest: "review" });
  press("H", { shiftKey: true });
  expect(store().diffShortcutRequest).toBe("review");
  // While the first request is still waiting, another press leaves it at "review". Clearing it
  // stands for the view having taken it up, and the next press then goes on to "commitPush".
  useAppStore.setState({ diffShortcutRequest: null });
  press("H", { shiftKey: true });
  expect(store().diffShortcutRequest).toBe("commitPush");
});

test("projects cycle in the order of their tabs", () => {
  const workspaces = ["a", "b", "c"].map((id, createdAt) => ({ id, createdAt })) as WorkspaceRecord[];
  const activateWorkspace = vi.fn();
  useAppStore.setState({
    workspaces,
    activeWorkspace: workspaces[1],
    projectTabOrder: ["b", "a", "c"],
    activateWorkspace,
  });
  // The mock never changes the active project, so both steps start from b, the first tab. Left
  // wraps round to c and right gives a; by creation time it would be the other way about.
  press("BracketLeft", { shiftKey: true });
  press("BracketRight", { shiftKey: true });
  expect(activateWorkspace.mock.calls.map(([id]) => id)).toEqual(["c", "a"]);
});

test("hold to talk ends with the key, or when the window loses the focus", () => {
  const commands: string[] = [];
  onTestFinished(onVoiceShortcut((command) => commands.push(command)));
  press("T", { shiftKey: true });
  fireEvent.keyUp(document.body, { code: "KeyT" });
  // Letting go of Control after T must not send a second "release".
  fireEvent.keyUp(document.body, { key: "Control" });
  press("T", { shiftKey: true });
  fireEvent.blur(window);
  expect(commands).toEqual(["hold", "release", "hold", "release"]);
});
