/*
 * Starts a host with a scripted engine, a model key and a workspace of one page, and returns what
 * a test needs to ask the assistant and to see what came of it. Both grant methods are spied on
 * before the host starts, so that no grant is missed; granted and grantsLeft read those results.
 * The key and the spies are removed when the test finishes, so openCopilot must be called within a
 * running test.
 */
import { WorkspaceDraftBridge } from "@main/agent-access/workspace-draft-bridge";
import { WorkspaceReadBridge } from "@main/agent-access/workspace-read-bridge";
import type { CopilotSnapshot, CopilotSurface } from "@shared/assistant/copilot";
import { startEngineHost } from "@test/engine/engine-host";
import { createPage } from "@test/support/content-store";
import type { EngineScript } from "@test/support/engine-script";
import { expect, onTestFinished, vi } from "vitest";

export const MODEL_KEY = "sk-of-the-user";

/** A host whose assistant has its key, beside a workspace with one page. */
export async function openCopilot(script: EngineScript = {}) {
  process.env.DEEPSEEK_API_KEY = MODEL_KEY;
  onTestFinished(() => void delete process.env.DEEPSEEK_API_KEY);
  const readGrants = vi.spyOn(WorkspaceReadBridge.prototype, "grant");
  const draftGrants = vi.spyOn(WorkspaceDraftBridge.prototype, "grant");
  onTestFinished(() => {
    readGrants.mockRestore();
    draftGrants.mockRestore();
  });
  const host = await startEngineHost({ script });
  const { bridge, workspace } = host;
  await bridge.content.command(workspace.id, { type: "initialize", starter: "blank" });
  await bridge.content.command(workspace.id, createPage("plan", { title: "Plan", body: "Leave at noon." }));
  const surface: CopilotSurface = {
    version: 1,
    view: "pages",
    label: "Plan",
    project: "Project",
    task: null,
    workspaceId: workspace.id,
    summary: "A page about leaving.",
  };
  const published: CopilotSnapshot[] = [];
  bridge.copilot.onChanged((snapshot) => published.push(snapshot));

  // Promise.all accepts both plain values and promises, whichever a grant returned.
  const granted = () =>
    Promise.all([...readGrants.mock.results, ...draftGrants.mock.results].map(({ value }) => value));

  /** How many capabilities of all turns still open a bridge. */
  async function grantsLeft(): Promise<number> {
    const capabilities = await granted();
    // Without a single grant, a count of zero left would prove nothing.
    expect(capabilities.length).toBeGreaterThan(0);
    // Each capability is tried against its own bridge. A 403 means that it no longer opens it; any
    // other status counts as open.
    const statuses = capabilities.map(async ({ url, capability }) => {
      const headers = { authorization: `Bearer ${capability}` };
      return (await fetch(url, { method: "POST", headers, body: "{}" })).status;
    });
    return (await Promise.all(statuses)).filter((status) => status !== 403).length;
  }

  return {
    ...host,
    surface,
    published,
    granted,
    grantsLeft,
    // Leaving out the surface sends the default one, while null sends none.
    ask: (text: string, on: CopilotSurface | null = surface) => bridge.copilot.send({ text, surface: on }),
  };
}

export function isRunning(pid: number): boolean {
  try {
    // Signal 0 only asks whether the process exists and throws if it does not.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
