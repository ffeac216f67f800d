/*
 * Moves a workspace to another folder and waits until content listeners are called with its id,
 * polling because the call may come after changePath resolves.
 */
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

test("the pages in view are read anew when their project's folder changes", async () => {
  freshHome();
  const { bridge } = await startHost();
  const { id } = await bridge.workspace.create("Project", tempDir("old"));
  const changed = vi.fn();
  bridge.content.onChanged(changed);
  await bridge.workspace.changePath(id, tempDir("new"));
  await expect.poll(() => changed.mock.calls).toContainEqual([id]);
});
