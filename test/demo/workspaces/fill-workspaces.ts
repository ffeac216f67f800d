// Fills the data folder of the demo through the application's own services, before the application starts.
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { contentNotices } from "@main/app/content-notices";
import { connectHostedRecords } from "@main/app/hosted-records";
import { resolveProfileIdentity } from "@main/app/profile-identity";
import { createChangeProposalService } from "@main/changes/change-proposal-service";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { HostedOnboardingService } from "@main/hosted/hosted-onboarding-service";
import { createSecureStrings } from "@main/shell/desktop/secure-strings";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { writeDocumentsToDrop } from "./documents-to-drop";
import { writeNotebook } from "./notebook";
import { proposeChanges } from "./proposed-changes";

/** The sign-in is granted by itself. */
async function signIn(onboarding: HostedOnboardingService): Promise<string> {
  const { attemptId } = await onboarding.begin();
  for (;;) {
    const result = await onboarding.finish(attemptId);
    if (result) return result.workspaceId;
    await wait(200);
  }
}

export async function fillWorkspaces(): Promise<void> {
  const { HOME, ORU_DESKTOP_USER_DATA_DIR, ORU_DESKTOP_WORKSPACE, ORU_DESKTOP_MORLEX_ORIGIN } = process.env;
  const home = HOME!;
  const directory = ORU_DESKTOP_USER_DATA_DIR!;
  const workspaces = new WorkspaceManager();
  await workspaces.initialize();
  const registry = new WorkspaceContentRegistry(directory, () => workspaces.getWorkspaces());

  await workspaces.createWorkspace("fairshare", ORU_DESKTOP_WORKSPACE!);
  const folder = join(home, "Azores in June");
  mkdirSync(folder);
  const notebook = await workspaces.createWorkspace("Azores in June", folder);
  writeNotebook(registry.get(notebook.id));
  writeDocumentsToDrop(join(home, "Documents to drop"));

  if (ORU_DESKTOP_MORLEX_ORIGIN) {
    const notices = contentNotices({ broadcast() {} });
    const { secureStorageName } = resolveProfileIdentity(directory, process.env);
    const secrets = createSecureStrings(() => secureStorageName);
    const { hosted, records } = connectHostedRecords(directory, secrets, notices);
    const office = await signIn(new HostedOnboardingService(hosted, workspaces));
    registry.configureHosted(hosted, () => office);
    const changes = createChangeProposalService({ directory, stores: registry, records, changed() {} });
    await proposeChanges(changes, records, office);
  }
  registry.close();
}
