/*
 * Signs in to a hosted service, then kills it or makes its content requests stall, and checks that
 * a view still opens and a question is still answered. Navigation runs first and the question
 * second, because the final assertion reads both from one conversation.
 */
import { signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, it } from "vitest";
import { openCopilot } from "./open-copilot";

/** As long as one request to a service that hangs. */
const HANG_MS = 30_000;

it.each(["is gone", "hangs"])(
  "Sefa goes to views and answers questions while the service %s",
  async (state) => {
    const service = await startHostedService();
    const { ask, bridge, context, workspace } = await openCopilot({
      turns: [{ steps: [{ say: "Hello." }] }],
    });
    await signIn(context.workspaceContent.hosted, service, workspace.id);
    if (state === "hangs") await service.fault({ path: "/api/v1/oru/content/*", mode: "stall", times: 99 });
    else await service.kill();

    const { resolve, commit, finish } = bridge.copilotNavigation;
    const request = { workspaceId: workspace.id, sharing: true, back: null, current: null };
    // Started after the setup, so only the navigation and the answer count.
    const startedAt = performance.now();
    const decision = await resolve({ ...request, requestId: "view", text: "open settings" });
    // Narrows the type as well: only a ready decision has a token of its own.
    if (decision.kind !== "ready") throw new Error(`It is ${decision.kind}.`);
    expect(await commit(decision.token)).toMatchObject({ id: "view-settings" });
    await finish(decision.token, "opened");
    expect(await resolve({ ...request, requestId: "question", text: "How are you?" })).toMatchObject({
      kind: "chat",
    });
    const { messages, error } = await ask("How are you?");
    // "How are you?" appears once, although it was resolved and then asked: a chat decision adds
    // no message.
    expect([error, ...messages.map(({ text }) => text)]).toEqual([
      null,
      "open settings",
      "Opened Settings.",
      "How are you?",
      "Hello.",
    ]);
    // All steps together must take less than one stalled request would.
    expect(performance.now() - startedAt).toBeLessThan(HANG_MS);
  },
);
