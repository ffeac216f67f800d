/*
 * Starts a hosted service and the host against it, signs in, and hands both to the test. The
 * service's origin is put in the environment before the host starts, and the bridge becomes a
 * global for the renderer's code.
 */
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome } from "@test/support/sandbox";
import { expect, vi } from "vitest";

export function unwrap<Value>(reply: { ok: true; value: Value } | { ok: false; error: string }): Value {
  if (!reply.ok) throw new Error(reply.error);
  return reply.value;
}

/** The real host, signed in to a household's workspace, with its bridge where the page's code looks for it. */
export async function startHousehold() {
  freshHome();
  const service = await startHostedService({ profile: "family" });
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const host = await startHost();
  const { bridge } = host;
  vi.stubGlobal("oruDesktop", bridge);
  const { attemptId, userCode } = unwrap(await bridge.hosted.begin({ intent: "sign-in" }));
  await service.approve(userCode);
  // An empty answer means that the sign-in isn't through yet; expect.fail turns it into an error,
  // so waitFor asks again until the time runs out.
  const { workspaceId } = await vi.waitFor(
    async () => unwrap(await bridge.hosted.finish(attemptId)) ?? expect.fail("not signed in"),
    { timeout: 15_000, interval: 300 },
  );
  return { ...host, service, workspaceId };
}
