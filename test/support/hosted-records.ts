/*
 * Connects the records client to a hosted service started for the test. `connectRecords` signs in
 * first and then loads the model through that connection, all under the id "ws". `openOperations`
 * takes its result and keeps the latest operation state, which supplies the revision for the next
 * action.
 */
import { createSecureCodec } from "@main/hosted/secure-codec";
import { createZolReadService, type ZolReadServiceOptions } from "@main/records/client/zol-read-service";
import type { ZolReference } from "@shared/content/workspace-references";
import type { OperationInput, OperationReadInput, OperationState } from "@shared/records/zol-operations";
import { createFakeShell } from "./fake-shell";
import { openConnections, signIn } from "./hosted-connection";
import { startHostedService } from "./hosted-service";

/**
 * The fake secrets hold no key or state, so one codec can serve all tests.
 */
export const plainCodec = createSecureCodec(createFakeShell().secrets, () => new Error("storage"));

/** The product's own client of a signed-in workspace "ws"; it checks every reply with its own rules. */
export async function connectRecords(
  profile?: Parameters<typeof startHostedService>[0],
  options?: Partial<ZolReadServiceOptions>,
) {
  const service = await startHostedService(profile);
  const { hosted, directory } = openConnections();
  await signIn(hosted, service, "ws");
  const records = createZolReadService({
    directory,
    codec: plainCodec,
    hosted,
    changed() {},
    // The options come after these defaults, so a test can pass its own callbacks or another
    // directory.
    schemaChanged() {},
    ...options,
  });
  return { service, hosted, records, model: await records.model("ws") };
}

type StateOf<Kind> = Extract<OperationState, { kind: Kind }>;

/** One operation state, and a way to act on it as a dialog would: on the revision that was read last. */
export async function openOperations<Kind extends OperationState["kind"]>(
  { records, model }: Awaited<ReturnType<typeof connectRecords>>,
  kind: Kind,
  reference: ZolReference | null = null,
) {
  const target = { kind, reference } as OperationReadInput;
  let state = await records.operationRead("ws", target);
  return {
    state: () => state as unknown as StateOf<Kind>,
    async act(action: OperationInput["action"], values: Record<string, unknown> = {}) {
      const { modelDigest } = model;
      // Taken from the last state that arrived. If an action rejects, `state` stays, and the next
      // one names the same revision; so do two actions sent without waiting in between.
      const { revision } = state;
      // Each action gets a new request id, so repeating one counts as another request and not as a
      // resend.
      const request = { ...target, requestId: crypto.randomUUID(), modelDigest, revision, action, values };
      state = await records.operation("ws", request);
      return state as unknown as StateOf<Kind>;
    },
  };
}
