/*
 * Opens a read bridge for a test and sends requests to it over HTTP. `openBridge` must be called
 * while a test runs, because it closes the bridge when that test finishes; `send` takes the url
 * and capability of a grant.
 */
import type { IntakeReads, ReadServices } from "@main/agent-access/reads/read-binding";
import { type ReadGrant, WorkspaceReadBridge } from "@main/agent-access/workspace-read-bridge";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { resourcePath } from "@main/util/installation";
import { openRegistry } from "@test/support/content-registry";
import { createFakeShell } from "@test/support/fake-shell";
import { tempDir } from "@test/support/sandbox";
import { onTestFinished } from "vitest";

/** A bridge over the workspaces "Trips" and "Office", whose records are not connected. */
export function openBridge(services: Partial<ReadServices> = {}, intake?: Partial<IntakeReads>) {
  const { registry, projects } = openRegistry("Trips", "Office");
  const { secrets: codec } = createFakeShell();
  const records = createZolReadService({ directory: tempDir(), codec, changed() {}, schemaChanged() {} });
  // `services` is spread last and replaces the defaults, but the registry and records returned are
  // still the ones made here.
  const bridge = new WorkspaceReadBridge({
    registry,
    records,
    destinations: {} as ReadServices["destinations"],
    skillsFolder: resourcePath("sefa-skills"),
    ...(intake && { intake: intake as IntakeReads }),
    ...services,
  });
  onTestFinished(() => bridge.close());
  return { bridge, registry, projects, records };
}

export interface Sent {
  body?: object | string;
  method?: string;
  suffix?: string;
  headers?: Record<string, string>;
}

/** A request as the engine's side sends it, or with something else about it. */
export async function send({ url, capability }: Pick<ReadGrant, "url" | "capability">, sent: Sent) {
  const { body, method = "POST", suffix = "", headers } = sent;
  // Given headers come after the authorization, so a case can override it. A string goes out
  // unchanged, which allows broken JSON, and `fetch` accepts no body with GET.
  const reply = await fetch(url + suffix, {
    method,
    headers: { authorization: `Bearer ${capability}`, ...headers },
    ...(method === "POST" && { body: typeof body === "string" ? body : JSON.stringify(body) }),
  });
  return { status: reply.status, headers: Object.fromEntries(reply.headers), body: await reply.json() };
}
