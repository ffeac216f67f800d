/*
 * Starts engines for workspaces and checks what an agent can reach there. In the healthy workspace
 * a scripted turn reads two pages and then repeats its context, so the test can look for the page
 * body, the user's location and the read capability. In the damaged one the start is refused with
 * a reason, unless a policy is passed along.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startEngineHost } from "@test/engine/engine-host";
import { createPage } from "@test/support/content-store";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("an agent reads a page of its workspace, and knows what the user was looking at", async () => {
  const read = { name: "workspace_content", args: { id: "plan" } };
  const steps = [
    { tool: read },
    { tool: { name: "workspace_content", args: { id: "gone" } } },
    { say: "{{context}}", chunk: 9_999 },
  ];
  const { bridge, heard, turnsEnded, workspace, engine } = await startEngineHost({
    script: { turns: [{ steps }] },
  });
  await bridge.content.command(workspace.id, { type: "initialize", starter: "blank" });
  await bridge.content.command(workspace.id, createPage("plan", { body: "Leave at noon." }));
  await bridge.oru.start();
  const conversation = {
    workspaceId: workspace.id,
    location: "visible" as const,
    section: "pages",
    pageId: "plan",
  };
  await bridge.commands.prompt("When do we leave?", { conversation });
  await turnsEnded(1);

  // Results are heard in the order of the steps, so the first belongs to plan and the second to
  // gone, a page that was never created.
  const [found, missing] = heard("tool_execution_end");
  expect(found).toMatchObject({ isError: false });
  expect(JSON.stringify(found!.result)).toContain("Leave at noon.");
  expect(missing).toMatchObject({ isError: true });
  expect(JSON.stringify(missing!.result)).toContain("unavailable");
  const answer = JSON.stringify(heard("message_end").at(-1));
  expect(answer).toContain("workspace-conversation/1");
  expect(answer).toContain("pageId");
  // The engine gets the capability in its environment; it must not turn up in the context that the
  // agent repeats.
  const { ORU_DESKTOP_READ_CAPABILITY: capability } = engine.processes()[0]!.env;
  expect(answer).not.toContain(capability);
});

it("a workspace whose content can't be opened says why no agent starts there", async () => {
  const { bridge, engine } = await startEngineHost();
  const folder = tempDir();
  mkdirSync(join(folder, "workspace-content/.zol/state"), { recursive: true });
  writeFileSync(join(folder, "workspace-content/.zol/state/workspace.sqlite"), "no database");
  const { id } = await bridge.workspace.create("Damaged", folder);
  await bridge.workspace.setActive(id);
  const reason = expect.stringContaining("unsupported or modified content model");
  expect(await bridge.oru.start()).toMatchObject({ status: "error", error: reason });
  // A conversation is opened without waiting for its engine, so only its tab can tell.
  const { runtimeId } = await bridge.session.createNew();
  // The status is polled because createNew returns a runtime id before the start has failed.
  await expect
    .poll(bridge.session.listRuntimes)
    .toContainEqual(expect.objectContaining({ runtimeId, status: "error", error: reason }));
  // Neither start got as far as a process, so the one found below at index 0 can only be the one
  // started with the policy.
  expect(engine.processes()).toEqual([]);
  // The assistant's engine has grants of its own.
  expect(await bridge.oru.start({ env: { ORU_DESKTOP_SEFA_POLICY: "1" } })).toMatchObject({
    status: "running",
  });
  expect(engine.processes()[0]!.env.ORU_DESKTOP_READ_URL).toBeUndefined();
});
