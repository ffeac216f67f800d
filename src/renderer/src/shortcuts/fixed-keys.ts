import { isImeComposing } from "@renderer/kit/ime-composing";
import { useAppStore } from "@renderer/store/app-store";
import { hasNoWorkspace, isChatVisible } from "@renderer/store/interface/visibility";
import { isFormOpen } from "@renderer/util/open-forms";
import { keyName } from "@shared/shell/browser-keys";
import { formatShortcut } from "@shared/shortcuts/shortcut-binding";
import { useEffect } from "react";
import { actionFor, isRebound } from "./active-shortcuts";
import { SHORTCUT_HANDLERS } from "./shortcut-handlers";

export const FIXED_KEYS = { search: "Mod+K", palette: "Mod+Shift+K" };

/** As people see it, such as "Ctrl+K". */
export function shownFixedKey(opens: keyof typeof FIXED_KEYS): string {
  return formatShortcut(FIXED_KEYS[opens], oruDesktop.system.platform);
}

/** A press that belongs to an input method, or that the shortcut editor is recording, commands nothing. */
export function isCommandPress(event: KeyboardEvent): boolean {
  const recorded = event.target instanceof Element && event.target.closest("[data-shortcut-recorder]");
  return !recorded && !isImeComposing(event);
}

function openSearch(event: KeyboardEvent): void {
  if (!(event.ctrlKey || event.metaKey) || keyName(event) !== "K" || !isCommandPress(event)) return;
  // In the editor, the same keys delete a line.
  if (event.defaultPrevented) return;
  // A combination that the user has chosen for an action is theirs.
  const action = actionFor(event);
  if (action && isRebound(action)) return;
  event.preventDefault();
  const state = useAppStore.getState();
  // Whatever was chosen there would take an open form away, with all that the user has typed into it.
  if (isFormOpen() || hasNoWorkspace(state)) return;
  const { setCommandPalette, setWorkspaceSearch } = state;
  if (event.shiftKey) setCommandPalette(true);
  else setWorkspaceSearch(true);
}

function onNotesKey(event: KeyboardEvent): void {
  if (!event.ctrlKey || !event.shiftKey || keyName(event) !== "P" || !isCommandPress(event)) return;
  if (isRebound("notes")) return;
  event.preventDefault();
  if (!event.repeat && !hasNoWorkspace(useAppStore.getState())) SHORTCUT_HANDLERS.notes();
}

/** Ctrl/Cmd+K opens the workspace search; with Shift, the command palette. */
export function useSearchShortcut(): void {
  useEffect(() => {
    document.addEventListener("keydown", openSearch);
    return () => document.removeEventListener("keydown", openSearch);
  }, []);
}

/** Ctrl+Shift+P, with Control on macOS too, until the user changes that shortcut. */
export function useNotePickerShortcut(): void {
  useEffect(() => {
    window.addEventListener("keydown", onNotesKey);
    return () => window.removeEventListener("keydown", onNotesKey);
  }, []);
}

/** There the key belongs to the field. */
function isInOtherField({ target }: KeyboardEvent): boolean {
  return target instanceof Element && target.matches(":read-write") && !target.closest("[data-composer]");
}

function stopTurn(event: KeyboardEvent): void {
  // A held key that has just closed a popup must not go on to stop the turn.
  if (event.key !== "Escape" || event.defaultPrevented || event.repeat || isImeComposing(event)) return;
  if (isInOtherField(event)) return;
  const state = useAppStore.getState();
  if (!state.isStreaming || !isChatVisible(state)) return;
  event.preventDefault();
  void state.abort();
}

/** An Escape that nothing else took stops the turn in sight, wherever the focus is and whatever has failed to draw. */
export function useStopKey(): void {
  useEffect(() => {
    window.addEventListener("keydown", stopTurn);
    return () => window.removeEventListener("keydown", stopTurn);
  }, []);
}
