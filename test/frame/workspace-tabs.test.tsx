// @vitest-environment happy-dom
import { WorkspaceTabs } from "@renderer/frame/workspace-tabs";
import { useAppStore } from "@renderer/store/app-store";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { show, workspace } from "./fixtures";

const currentTab = () => screen.getByRole("button", { current: "page" }).textContent;

test("the only tab has no close button, but a middle click still asks to remove it", () => {
  const removeWorkspace = vi.fn();
  show(
    <WorkspaceTabs />,
    { workspaces: [workspace("a", { name: "", path: "C:\\work\\quotes\\" })], removeWorkspace },
    {},
  );
  expect(screen.queryByLabelText(/^Remove/)).toBeNull();
  fireEvent(screen.getByText("quotes"), new MouseEvent("auxclick", { button: 1, bubbles: true }));
  expect(removeWorkspace.mock.calls).toEqual([["a"]]);
});

test("the Tools tab is the current one until it is closed", () => {
  const workspaces = [workspace("harbour"), workspace("try", { kind: "worktree" })];
  show(<WorkspaceTabs />, { workspaces, activeWorkspace: workspaces[0], workflowPanelOpen: true }, {});
  expect(currentTab()).toBe("Tools");
  screen.getByLabelText("Remove harbour");
  screen.getByLabelText("Close try");
  fireEvent.click(screen.getByLabelText("Close tools"));
  expect(currentTab()).toBe("harbour");
  expect(useAppStore.getState().currentView).toBe("chat");
});

test("a closed tab hands the keyboard's place to the current one", async () => {
  const [harbour, quotes] = [workspace("harbour"), workspace("quotes")];
  show(<WorkspaceTabs />, { workspaces: [harbour, quotes], activeWorkspace: harbour }, {});
  screen.getByLabelText("Remove quotes").focus();
  act(() => useAppStore.setState({ workspaces: [harbour] }));
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("harbour"));
});

test("a file dragged over the tabs is not taken", () => {
  show(<WorkspaceTabs />, { workspaces: [workspace("harbour"), workspace("quotes")] }, {});
  expect(fireEvent.dragOver(screen.getByText("quotes"), { dataTransfer: { types: ["Files"] } })).toBe(true);
  expect(document.querySelector("[data-drop]")).toBeNull();
});
