import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceReadBridge } from "@main/agent-access/workspace-read-bridge";
import { workspaceSessionOptions } from "@main/agent-access/workspace-session-options";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { createDestinationService } from "@main/records/trips/destination-service";
import { resourcePath } from "@main/util/installation";
import { startEngineHost } from "@test/engine/engine-host";
import { createPage } from "@test/support/content-store";
import type { EngineScript } from "@test/support/engine-script";
import { createFakeShell } from "@test/support/fake-shell";
import { tempDir } from "@test/support/sandbox";
import { expect, it, onTestFinished } from "vitest";

/** A host whose engines may read the content of their workspace. */
async function startReadingHost(script: EngineScript = {}) {
  const host = await startEngineHost({ script });
  const { workspaceManager } = host;
  const directory = tempDir();
  const registry = new WorkspaceContentRegistry(directory, () => workspaceManager.getWorkspaces());
  const { secrets: codec } = createFakeShell();
  const records = createZolReadService({ directory, codec, changed() {}, schemaChanged() {} });
  const destinations = createDestinationService({ client: records, storeOf: (id) => registry.store(id) });
  const reads = new WorkspaceReadBridge({
    registry,
    records,
    destinations,
    skillsFolder: resourcePath("sefa-skills"),
  });
  workspaceManager.tabs.sessionReadOptions = (workspaceId, options) =>
    workspaceSessionOptions(options, resourcePath("workspace-session.js"), () => reads.grant(workspaceId));
  onTestFinished(() => {
    reads.close();
    registry.close();
  });
  return { ...host, registry };
}

it("an agent reads a page of its workspace, and knows what the user was looking at", async () => {
  const read = { name: "workspace_content", args: { id: "plan" } };
  const steps = [
    { tool: read },
    { tool: { name: "workspace_content", args: { id: "gone" } } },
    { say: "{{context}}", chunk: 9_999 },
  ];
  const { bridge, heard, turnsEnded, registry, workspace, engine } = await startReadingHost({
    turns: [{ steps }],
  });
  const store = registry.get(workspace.id);
  store.command({ type: "initialize", starter: "blank" });
  store.command(createPage("plan", { title: "Plan", body: "Leave at noon." }));
  await bridge.oru.start();
  const conversation = {
    workspaceId: workspace.id,
    location: "visible" as const,
    section: "pages",
    pageId: "plan",
  };
  await bridge.commands.prompt("When do we leave?", { conversation });
  await turnsEnded(1);

  const [found, missing] = heard("tool_execution_end");
  expect(found).toMatchObject({ isError: false });
  expect(JSON.stringify(found!.result)).toContain("Leave at noon.");
  expect(missing).toMatchObject({ isError: true });
  expect(JSON.stringify(missing!.result)).toContain("unavailable");
  const answer = JSON.stringify(heard("message_end").at(-1));
  expect(answer).toContain("workspace-conversation/1");
  expect(answer).toContain("pageId");
  const { ORU_DESKTOP_READ_CAPABILITY: capability } = engine.processes()[0]!.env;
  expect(answer).not.toContain(capability);
});

it("a workspace whose content can't be opened says why no agent starts there", async () => {
  const { bridge, workspace, engine } = await startReadingHost();
  mkdirSync(join(workspace.path, "workspace-content/.zol/state"), { recursive: true });
  writeFileSync(join(workspace.path, "workspace-content/.zol/state/workspace.sqlite"), "no database");
  await expect(bridge.oru.start()).rejects.toThrow("unsupported or modified content model");
  expect(engine.processes()).toEqual([]);
  // The assistant's engine has grants of its own.
  expect(await bridge.oru.start({ env: { ORU_DESKTOP_SEFA_POLICY: "1" } })).toMatchObject({
    status: "running",
  });
  expect(engine.processes()[0]!.env.ORU_DESKTOP_READ_URL).toBeUndefined();
});
