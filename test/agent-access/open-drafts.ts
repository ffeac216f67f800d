/*
 * Builds a draft bridge on real services that talk to a hosted service started for the test.
 * "Trips" is connected with a credential file and "Office" by signing in, both before the bridge
 * is made. What the default grant reports is collected in `saved`.
 */
import { readFileSync } from "node:fs";
import { WorkspaceDraftBridge } from "@main/agent-access/workspace-draft-bridge";
import { createChangeProposalService } from "@main/changes/change-proposal-service";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { createTripPlanDraftService } from "@main/records/journals/trip-plan-draft-service";
import { createZolOperationService } from "@main/records/journals/zol-operation-service";
import type { DraftArtifact } from "@shared/assistant/workspace-drafts";
import { openRegistry } from "@test/support/content-registry";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { plainCodec } from "@test/support/hosted-records";
import { startHostedService } from "@test/support/hosted-service";
import { onTestFinished, vi } from "vitest";

/** A bridge over "Trips", which has its pages and records on this machine, and "Office", which is signed in. */
export async function openDrafts() {
  const service = await startHostedService();
  const { registry, projects } = openRegistry("Trips", "Office");
  const { hosted, directory, changed: hostedChanged } = openConnections();
  registry.configureHosted(hosted, () => "Trips");
  const records = createZolReadService({
    directory,
    codec: plainCodec,
    hosted,
    changed() {},
    schemaChanged() {},
  });
  // Set only now because the records need `hosted` first. It passes a changed connection on to the
  // records, which is how signing out reaches a grant.
  hostedChanged.mockImplementation((id) => records.invalidate(id));
  await records.connect("Trips", readFileSync(service.credentialFile, "utf8"));
  await signIn(hosted, service, "Office");

  const changes = createChangeProposalService({ directory, stores: registry, records, changed() {} });
  const storeOf = (id: string) => registry.store(id);
  const operations = createZolOperationService({ directory, client: records, storeOf, changed() {} });
  /** Runs when a message is saved and the agent has no answer yet. */
  const whenSaved = vi.fn(async () => {});
  const bridge = new WorkspaceDraftBridge({
    registry,
    records,
    tripPlans: createTripPlanDraftService(operations),
    changes: {
      ...changes,
      // Only the bridge gets this wrapper. The `changes` returned below is the plain service, so a
      // test that saves as the user doesn't run the hook.
      async commsSave(...args) {
        const draft = await changes.commsSave(...args);
        await whenSaved();
        return draft;
      },
    },
  });
  onTestFinished(() => bridge.close());

  // Grants push to this one array; a test may empty it but can't swap it.
  const saved: DraftArtifact[] = [];
  return {
    bridge,
    changes,
    service,
    hosted,
    records,
    registry,
    projects,
    whenSaved,
    saved,
    // Passes just the first callback. Tests about personal content call `bridge.grant` themselves.
    grant: (workspaceId = "Trips") => bridge.grant(workspaceId, (artifact) => saved.push(artifact)),
  };
}
