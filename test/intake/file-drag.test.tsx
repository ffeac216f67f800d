// @vitest-environment happy-dom

import { useFileDrag } from "@renderer/intake/use-file-drag";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { recordReference } from "@test/support/records/records";
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("documents are taken only where the user sees pages, files or a record that keeps some", () => {
  const onFiles = vi.fn();
  renderHook(() => useFileDrag(onFiles));
  const file = { kind: "file", webkitGetAsEntry: () => null };
  const isTaken = () => {
    // A drop that is taken shows itself by preventDefault, which has an effect only on an event
    // that can be cancelled.
    const drop = Object.assign(new Event("drop", { cancelable: true }), {
      dataTransfer: { items: [file], files: ["a"] },
    });
    act(() => void window.dispatchEvent(drop));
    return drop.defaultPrevented;
  };
  const { section, record } = useContentNavigation.getState();
  const { setCurrentView, setWorkflowPanelOpen } = useAppStore.getState();

  setCurrentView("project");
  section("ws", "", "files");
  expect(isTaken()).toBe(true);
  // Counted right after the first drop, since a later one that is taken calls `onFiles` again.
  expect(onFiles).toHaveBeenCalledExactlyOnceWith("ws", ["a"]);
  setCurrentView("chat");
  expect(isTaken()).toBe(false);
  setCurrentView("project");
  // The view is back on the project, so the open panel alone is what keeps the drop from being
  // taken.
  setWorkflowPanelOpen(true);
  expect(isTaken()).toBe(false);
  setWorkflowPanelOpen(false);

  const trip = recordReference("trip", "kyoto");
  record("ws", "", trip);
  expect(isTaken()).toBe(true);
  // Still a trip to look at, but entity and workspace are changed, and the same drop is now left
  // alone.
  record("ws", "", { ...trip, entity: "personal_trip", workspaceId: "family-groceries" });
  expect(isTaken()).toBe(false);
});
