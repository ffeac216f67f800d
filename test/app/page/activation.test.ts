// @vitest-environment happy-dom
import { useOruEvents } from "@renderer/app/use-oru-events";
import { useAppStore } from "@renderer/store/app-store";
import { noteOpenForm } from "@renderer/util/open-forms";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import type { ActivationIntent } from "@shared/workspaces/workspace-activity";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

const workspaces = [
  { id: "a", path: "/a" },
  { id: "b", path: "/b" },
] as WorkspaceRecord[];

afterEach(cleanup);

/** Loads the page with a clicked notification waiting. */
async function loadWith(intent: ActivationIntent, { userAgrees = true } = {}) {
  // Subscribes to nothing and returns an empty unsubscribe function, so the intent can reach the
  // hook only through `takePendingActivation`.
  const listen = () => () => {};
  vi.stubGlobal("oruDesktop", {
    ui: { setEditorDirty() {} },
    onEvent: listen,
    onPendingPrompts: listen,
    onWorkspaceActivity: listen,
    onSessionRuntime: listen,
    onActivateWorkspace: listen,
    workspace: { takePendingActivation: async () => intent },
  });
  const switchSession = vi.fn();
  // The store outlives a single load, so the view and active workspace are put back to "home" and
  // "a" each time; otherwise a "chat" left by an earlier load could pass for a result.
  useAppStore.setState({
    currentView: "home",
    workspaces,
    activeWorkspace: workspaces[0],
    // Holds off the reload of the models file that a change of workspace brings.
    customModelsEdited: true,
    recoverPendingPrompts: vi.fn(),
    switchSession,
    // Stands in for the store's own switch: `false` with no change of state means that the user
    // chose to stay.
    async activateWorkspace(id) {
      if (userAgrees)
        useAppStore.setState({ activeWorkspace: workspaces.find((workspace) => workspace.id === id) });
      return userAgrees;
    },
  });
  // The async `act` lets the awaited intent and the switch settle before the state is read.
  await act(async () => renderHook(useOruEvents));
  // The view comes first, then the arguments of each session switch, so `["home"]` means that
  // neither happened.
  return [useAppStore.getState().currentView, ...switchSession.mock.calls];
}

test("a notification opens its session in its workspace", async () => {
  // The session is opened with the path of workspace "b", not of "a", which was active at the
  // start.
  expect(await loadWith({ workspaceId: "b", sessionPath: "/s.jsonl" })).toEqual(["chat", ["/s.jsonl", "/b"]]);
});

test("nothing happens when the user keeps unsaved work, has a form open, or the workspace is gone", async () => {
  expect(await loadWith({ workspaceId: "b", sessionPath: "/s.jsonl" }, { userAgrees: false })).toEqual([
    "home",
  ]);
  // The stub would agree to an unknown id too, so staying on "home" shows that the hook itself
  // checks that the workspace exists.
  expect(await loadWith({ workspaceId: "gone" })).toEqual(["home"]);
  const closeForm = noteOpenForm();
  expect(await loadWith({ workspaceId: "b" })).toEqual(["home"]);
  // Open forms are noted outside the store, so this one must be closed or it would block later
  // activations.
  closeForm();
});
