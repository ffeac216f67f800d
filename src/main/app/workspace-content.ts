/*
 * Wires up the content services and registers their handlers, in order of dependence: registry and
 * hosted records first, then the services that work on them, then the handlers, and last the two
 * bridges for agents. Nearly everything shares one registry, one records client and one set of
 * notices, so a change made through one service is reported the same way as through another. The
 * returned object gives the caller the bridges and main services, and a `stop` that ends them
 * together.
 */
import { WorkspaceDraftBridge } from "@main/agent-access/workspace-draft-bridge";
import { WorkspaceReadBridge } from "@main/agent-access/workspace-read-bridge";
import { workspaceSessionOptions } from "@main/agent-access/workspace-session-options";
import { registerChangeProposalHandlers } from "@main/changes/change-handlers";
import { createChangeProposalService } from "@main/changes/change-proposal-service";
import { registerContentHandlers } from "@main/content/content-handlers";
import { registerMigrationHandlers } from "@main/content/hosted-migration";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { registerGroceryHandlers } from "@main/family/grocery-handlers";
import { GrocerySourcesService } from "@main/family/grocery-sources-service";
import { registerHostedHandlers } from "@main/hosted/hosted-handlers";
import { HostedOnboardingService } from "@main/hosted/hosted-onboarding-service";
import { alpha15OnboardingOrigin } from "@main/hosted/qa-origin";
import { registerFileIntakeHandlers } from "@main/intake/file-intake-handlers";
import { createFileIntakeService } from "@main/intake/file-intake-service";
import { createTripPlanDraftService } from "@main/records/journals/trip-plan-draft-service";
import { createZolCreationService } from "@main/records/journals/zol-creation-service";
import { createZolFlowService } from "@main/records/journals/zol-flow-service";
import { createZolOperationService } from "@main/records/journals/zol-operation-service";
import { registerRecordHandlers } from "@main/records/record-handlers";
import { registerSchemaProposalHandlers } from "@main/records/schema-handlers";
import { createDestinationService } from "@main/records/trips/destination-service";
import { registerJourneyHandlers } from "@main/records/trips/journey-handlers";
import { createTripProposalService } from "@main/records/trips/trip-proposal-service";
import { registerReferenceHandlers } from "@main/references/reference-handlers";
import { getGuiDataDir } from "@main/storage/app-data-paths";
import { IS_PACKAGED, resourcePath } from "@main/util/installation";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { contentNotices } from "./content-notices";
import { connectHostedRecords } from "./hosted-records";

/** How often the pages and files on disk are looked at. */
const TICK_MS = 5_000;

/**
 * Derived from the function's result, so a field added there appears here as well.
 */
export type WorkspaceContent = ReturnType<typeof registerWorkspaceContentHandlers>;

/** Builds the content half of the host: pages and files, the hosted service and its records, and what agents see of them. */
export function registerWorkspaceContentHandlers(context: WorkspaceContext) {
  const { shell, workspaceManager } = context;
  const directory = getGuiDataDir();
  // Read anew at each call, so services that hold this function follow a switch of workspace.
  const activeWorkspaceId = () => workspaceManager.getActiveWorkspaceId();
  const notices = contentNotices(context);

  const registry = new WorkspaceContentRegistry(directory, () => workspaceManager.getWorkspaces());
  const { hosted, records } = connectHostedRecords(directory, shell.secrets, notices);
  // The registry is built without the hosted service and receives it here, before anything below
  // uses the registry.
  registry.configureHosted(hosted, activeWorkspaceId);
  // The personal space may be that of the active workspace's account.
  workspaceManager.onActiveWorkspaceChanged(() => notices.contentChanged(PERSONAL_CONTENT_WORKSPACE_ID));

  const storeOf = (workspaceId: string) => registry.store(workspaceId);
  // The common part of the three services that follow. They differ in the notice they raise:
  // records changed, content changed, or both.
  const journal = { directory, client: records, storeOf };
  const operations = createZolOperationService({ ...journal, changed: notices.recordsChanged });
  const creations = createZolCreationService({ ...journal, changed: notices.contentChanged });
  const flows = createZolFlowService({ ...journal, changed: notices.bothChanged });
  const destinations = createDestinationService({ client: records, storeOf, changed: notices.bothChanged });
  const proposals = createTripProposalService({ client: records, storeOf, changed: notices.contentChanged });
  const changes = createChangeProposalService({
    directory,
    stores: registry,
    records,
    changed: notices.proposalsChanged,
  });
  // Built before the migration handlers, which take their local backup from it.
  const intake = createFileIntakeService({ directory, registry, records, changed: notices.intakeChanged });
  const sources = new GrocerySourcesService(directory, resourcePath("grocery_sources.py"));

  // Worked out once and given to both the onboarding service and the hosted handlers, so the two
  // cannot disagree.
  const origin = alpha15OnboardingOrigin(process.argv, process.env, IS_PACKAGED);
  const showsOwnContent = (workspaceId: string) => registry.showsOwnContentAgain(workspaceId);
  registerHostedHandlers(context, {
    hosted,
    onboarding: new HostedOnboardingService(hosted, workspaceManager, origin, showsOwnContent),
    origin,
    workspaceManager,
    assertWorkspace: (id) => registry.assertWorkspace(id),
    showsOwnContent,
  });
  registerJourneyHandlers(context, { hosted, records });
  registerMigrationHandlers(context, { registry, localBackup: intake.localMigrationBackup });
  registerFileIntakeHandlers(context, { intake, records, activeWorkspaceId });
  registerGroceryHandlers(context, { registry, records, sources });
  registerChangeProposalHandlers(context, changes);
  registerSchemaProposalHandlers(context, records);
  registerRecordHandlers(context, {
    registry,
    records,
    operations,
    creations,
    flows,
    destinations,
    proposals,
    activeWorkspaceId,
  });
  registerReferenceHandlers(context, { registry, records, activeWorkspaceId });
  registerContentHandlers(context, {
    registry,
    // The records are disconnected before intake hears of the restore; if disconnecting fails,
    // intake is not told.
    async restored(workspaceId) {
      await records.disconnect(workspaceId);
      await intake.restored(workspaceId);
    },
  });

  // Has a destination service of its own, over the same client and stores but without a `changed`
  // callback, so that one raises no notices. The record handlers use the one above, which does.
  const reads = new WorkspaceReadBridge({
    registry,
    records,
    destinations: createDestinationService({ client: records, storeOf }),
    intake,
    skillsFolder: resourcePath("sefa-skills"),
  });
  // The grant is passed as a function, so building these arguments does not yet call
  // `reads.grant`.
  workspaceManager.tabs.sessionReadOptions = (workspaceId, options) =>
    workspaceSessionOptions(options, resourcePath("workspace-session.js"), () => reads.grant(workspaceId));

  // Shares `changes` and `operations` with the handlers above, so drafts from agents and actions
  // from the window go through the same service objects.
  const drafts = new WorkspaceDraftBridge({
    registry,
    records,
    changes,
    tripPlans: createTripPlanDraftService(operations),
  });

  // Started last, when the services and handlers are in place.
  const stopTicking = tickRegularly(() => registry.tick(notices.contentChanged));

  return {
    reads,
    drafts,
    content: registry,
    records,
    hosted,
    // The registry closes last because intake and both bridges were built on it, and the timer is
    // stopped before it so that no new look starts on a closed registry.
    stop() {
      intake.close();
      reads.close();
      drafts.close();
      stopTicking();
      registry.close();
    },
  };
}

/** A look that takes longer than the interval is not overtaken by the next one. */
function tickRegularly(look: () => Promise<void>): () => void {
  // Ticks that fall into a running look are dropped, not queued. A look that starts at 5 s and
  // takes 12 s skips the ticks at 10 s and 15 s, and the next one starts at 20 s.
  let isLooking = false;
  const timer = setInterval(async () => {
    if (isLooking) return;
    isLooking = true;
    await look().finally(() => {
      isLooking = false;
    });
  }, TICK_MS);
  // The timer alone does not keep the process alive.
  timer.unref();
  return () => clearInterval(timer);
}
