import { registerContentHandlers } from "@main/content/content-handlers";
import { createHostChannels } from "@main/ipc/channels";
import type { IpcContext } from "@main/ipc/context";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { createFakeConnections, hostedBinding } from "@test/support/fake-connections";
import { createFakeShell } from "@test/support/fake-shell";
import { expect, test } from "vitest";

test("a personal page can't be saved to the personal space of another account", async () => {
  const { registry } = openRegistry("w", "v");
  const service = createFakeConnections();
  let active = "w";
  registry.configureHosted(service.hosted, () => active);
  for (const id of ["w", "v"]) {
    service.connect(id, hostedBinding(id), hostedBinding(`${id}-personal`, { visibility: "personal" }));
  }
  const shell = createFakeShell();
  const context = { ...createHostChannels(shell.ipc), shell } as unknown as IpcContext;
  registerContentHandlers(context, { registry, restored: async () => {} });
  const { content } = shell.openPage().bridge;

  const save = () =>
    content.command("personal-content", {
      type: "save-page",
      expectedRevision: 1,
      title: "Home",
      body: "Mine",
      blocks: [],
    });
  await content.get("personal-content");
  expect(await save()).toMatchObject({ ok: true });
  active = "v";
  const sent = service.sent.length;
  expect(await save()).toEqual({ ok: false, error: "conflict" });
  expect(service.sent).toHaveLength(sent);
  // A new page is for whatever space is there now.
  expect(await content.command("personal-content", createPage("new"))).toMatchObject({ ok: true });
  await content.get("personal-content");
  expect(await save()).toMatchObject({ ok: true });
});
