/*
 * Models a window as one shared state object with emitters around it. Showing, hiding and closing
 * change the state first and then raise their event, if they have one. The result also exposes
 * `state` and `events`, so a test can act as the desktop or the user.
 */
import type { Vetoable } from "@main/shell/app-types";
import { isVetoed } from "@main/shell/lifecycle/veto";
import type { ShellWindow, WindowOptions } from "@main/shell/window-types";
import { createEmitter } from "@shared/util/emitter";
import { vi } from "vitest";

export type FakeWindow = ReturnType<typeof createFakeWindow>;

export function createFakeWindow(options: WindowOptions | undefined, send: ShellWindow["send"]) {
  // Each window keeps its own focus: showing one doesn't take it from another, so several can be
  // focused at once.
  const state = { visible: true, focused: true, destroyed: false };
  const events = {
    closeRequested: createEmitter<[Vetoable]>(),
    closed: createEmitter(),
    focus: createEmitter(),
    pageReset: createEmitter(),
    openRequested: createEmitter<[string]>(),
  };
  const window = {
    show() {
      Object.assign(state, { visible: true, focused: true });
      events.focus.emit();
    },
    hide() {
      Object.assign(state, { visible: false, focused: false });
    },
    close() {
      // A window that is already destroyed asks nobody and emits nothing, so closing twice raises
      // `closed` once.
      if (state.destroyed || isVetoed(events.closeRequested.emit)) return;
      // Set before the event, because the fake shell's closed listener counts the living windows
      // and must not find this one.
      Object.assign(state, { visible: false, focused: false, destroyed: true });
      events.closed.emit();
    },
    reload: vi.fn<ShellWindow["reload"]>(() => events.pageReset.emit()),
    openDevTools: vi.fn(),
    setBackgroundColor: vi.fn<ShellWindow["setBackgroundColor"]>(),
    send,
    isFocused: () => state.focused,
    isVisible: () => state.visible,
    isHidden: () => !state.visible,
    isDestroyed: () => state.destroyed,
    onCloseRequested: events.closeRequested.on,
    onClosed: events.closed.on,
    onFocus: events.focus.on,
    onPageReset: events.pageReset.on,
    onOpenRequested: events.openRequested.on,
  } satisfies ShellWindow;
  return { ...window, options, state, events };
}
