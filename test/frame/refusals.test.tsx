// @vitest-environment happy-dom
import { CalmHome } from "@renderer/frame/home/calm-home";
import { WorkspaceRenameDialog } from "@renderer/hosted/workspace-rename-dialog";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { show, workspace } from "./fixtures";

/** An action that stays under way until it is refused. */
function refusable() {
  let answer = (_done: boolean) => {};
  const action = vi.fn(() => new Promise<boolean>((resolve) => (answer = resolve)));
  return { action, refuse: () => act(async () => answer(false)) };
}

test("a refused start is asked for once, and leaves the request for another try", async () => {
  const { action, refuse } = refusable();
  show(<CalmHome />, { workspaces: [workspace("shop")], launchTask: action }, {});
  const request = screen.getByRole<HTMLTextAreaElement>("textbox");
  fireEvent.change(request, { target: { value: "Fix the feed" } });
  fireEvent.keyDown(request, { key: "Enter", ctrlKey: true });
  fireEvent.keyDown(request, { key: "Enter", metaKey: true });
  await refuse();

  expect(action.mock.calls).toEqual([[{ workspaceId: "shop", prompt: "Fix the feed" }]]);
  expect(screen.getByRole("alert").textContent).toMatch(/^Could not start this conversation/);
  expect(request).toMatchObject({ value: "Fix the feed", disabled: false });
});

test("a request that is being written outlives its view, and is gone once it has started", async () => {
  const state = { workspaces: [workspace("shop")], launchTask: async () => true };
  const request = () => screen.getByRole<HTMLTextAreaElement>("textbox");
  show(<CalmHome />, state, {});
  fireEvent.change(request(), { target: { value: "Fix the feed" } });
  cleanup();

  show(<CalmHome />, state, {});
  expect(request().value).toBe("Fix the feed");
  await act(async () => fireEvent.keyDown(request(), { key: "Enter", ctrlKey: true }));
  cleanup();
  show(<CalmHome />, state, {});
  expect(request().value).toBe("");
});

test("the rename dialog stays open while it saves, and after a refusal", async () => {
  const { action, refuse } = refusable();
  const close = vi.fn();
  show(
    <WorkspaceRenameDialog workspace={workspace("shop")} onClose={close} />,
    { renameWorkspace: action },
    {},
  );
  fireEvent.submit((await screen.findByRole<HTMLInputElement>("textbox")).form!);
  fireEvent.keyDown(window, { key: "Escape" });
  await refuse();

  expect(screen.getByRole("alert").textContent).toBe("Could not save the workspace name. Please try again.");
  expect(close).not.toHaveBeenCalled();
  fireEvent.keyDown(window, { key: "Escape" });
  expect(close).toHaveBeenCalledOnce();
});
