// @vitest-environment happy-dom
import { useMenuActions } from "@renderer/app/use-menu-actions";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { MenuAction } from "@shared/app/channels";
import { createEmitter } from "@shared/util/emitter";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

afterEach(cleanup);

// Only the macOS menu has this entry, so no window test reaches it.
test.each<[Partial<AppState>, string[][]]>([
  [{ currentView: "chat" }, [["shown"]]],
  [{ currentView: "sessions" }, []],
  [{ currentView: "chat", workflowPanelOpen: true }, []],
])("the menu closes a session tab only while it is in sight: %j", (view, closed) => {
  const menu = createEmitter<[MenuAction]>();
  // The hook subscribes through `menu.on`, and `emit` reaches it before it returns, so the
  // expectations need no waiting.
  vi.stubGlobal("oruDesktop", { onMenuAction: menu.on, ui: { setEditorDirty() {} } });
  const closeSessionTab = vi.fn();
  // `view` is spread last so that a row can override the defaults: the third row turns
  // `workflowPanelOpen` back to true, and the chat then no longer counts as in sight.
  useAppStore.setState({
    // Holds off the reload of the models file that a change of session brings.
    customModelsEdited: true,
    activeSessionRuntimeId: "shown",
    workflowPanelOpen: false,
    closeSessionTab,
    ...view,
  });
  renderHook(useMenuActions);
  menu.emit("menu:close-session");
  expect(closeSessionTab.mock.calls).toEqual(closed);
});

test("the menu's keys leave an open dialog alone", () => {
  const menu = createEmitter<[MenuAction]>();
  vi.stubGlobal("oruDesktop", { onMenuAction: menu.on });
  // The store outlives a single test, so the starting view is set here. It differs from
  // "settings", which makes the later change visible.
  useAppStore.setState({ currentView: "project" });
  renderHook(useMenuActions);
  // An element marked as modal, with the focus inside it, is all the dialog this test needs.
  document.body.innerHTML = '<div aria-modal="true"><input></div>';
  document.querySelector("input")?.focus();
  menu.emit("menu:new-workspace");
  expect(useAppStore.getState().currentView).toBe("project");
  document.body.innerHTML = "";
  // The same action now changes the view, which shows that the hook was listening before and held
  // back only because of the dialog.
  menu.emit("menu:new-workspace");
  expect(useAppStore.getState().currentView).toBe("settings");
});
