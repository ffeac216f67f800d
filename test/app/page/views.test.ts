// @vitest-environment happy-dom
import { VIEWS } from "@renderer/app/layout/views";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { isChatVisible, isFileWatchDemanded, sessionTabToClose } from "@renderer/store/interface/visibility";
import { expect, test } from "vitest";

// Collects the views that have no `Component`. The comparison is by order too, so the list follows
// the order of `VIEWS`, and a view that gets its component has to leave it.
test("the views that still show the placeholder", () => {
  const unbuilt = Object.entries(VIEWS).flatMap(([view, { Component }]) => (Component ? [] : [view]));
  expect(unbuilt).toEqual([
    "project",
    "settings",
    "family",
    "groceries",
    "comms",
    "sessions",
    "timeline",
    "packages",
    "diff",
    "notes",
    "skills",
    "diagnostics",
  ]);
});

// The second and third rows differ only in `workflowPanelFilter`: an open workflow panel hides the
// chat without a filter, but not with one. The side panel asks for file watching only while the
// chat is in sight, as the fourth row shows, whereas the diff view asks for it by itself.
test.each<[Partial<AppState>, boolean, boolean]>([
  [{ currentView: "chat", chatSidePanel: "tasks" }, true, false],
  [
    { currentView: "chat", chatSidePanel: "files", workflowPanelOpen: true, workflowPanelFilter: "s1" },
    true,
    true,
  ],
  [{ currentView: "chat", chatSidePanel: "files", workflowPanelOpen: true }, false, false],
  [{ currentView: "sessions", chatSidePanel: "diff" }, false, false],
  [{ currentView: "diff" }, false, true],
])("%j: chat in sight %s, files watched %s", (fields, visible, watched) => {
  // Starts each row from the initial state without touching the store, so no row sees the fields
  // of another. The session id is set in all of them, so a null from `sessionTabToClose` comes
  // from the view and not from a missing session.
  const state = { ...useAppStore.getInitialState(), activeSessionRuntimeId: "r1", ...fields };
  expect([isChatVisible(state), isFileWatchDemanded(state), sessionTabToClose(state)]).toEqual([
    visible,
    watched,
    visible ? "r1" : null,
  ]);
});
