// Fills the data folder of the demo through the application's own services, before the application starts.
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { contentNotices } from "@main/app/content-notices";
import { connectHostedRecords } from "@main/app/hosted-records";
import { resolveProfileIdentity } from "@main/app/profile-identity";
import { createChangeProposalService } from "@main/changes/change-proposal-service";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedOnboardingService } from "@main/hosted/hosted-onboarding-service";
import { createSecureStrings } from "@main/shell/desktop/secure-strings";
import { hostedServiceOrigin } from "@main/util/outside-addresses";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { writeSample } from "../../stand-ins/comms/sample";
import { addSampleTopic } from "../../stand-ins/comms/sample-topic";
import { writeDocumentsToDrop } from "./documents-to-drop";
import { planGroceries } from "./household";
import { writeNotebook } from "./notebook";
import { proposeChanges } from "./proposed-changes";

/** The user's answer in the browser: yes, to this workspace of the service. */
async function approve(userCode: string, workspace: string): Promise<void> {
  await fetch(`${process.env.STANDIN_HOSTED_CONTROL}/approve?workspace=${workspace}`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ userCode }),
  });
}

/**
 * The user code from `begin` has to be approved before `finish` asks for the outcome. An empty
 * result means that the approval hasn't arrived, and this throws rather than wait, since nobody is
 * there to answer later.
 */
async function joinWorkspace(onboarding: HostedOnboardingService, workspace: string): Promise<string> {
  const { attemptId, userCode } = await onboarding.begin();
  await approve(userCode, workspace);
  const result = await onboarding.finish(attemptId);
  if (!result) throw new Error(`The sign-in to ${workspace} still waits.`);
  return result.workspaceId;
}

/** The account's own space, under the id of a local workspace. */
async function connectPersonal(hosted: HostedConnectionService, id: string): Promise<void> {
  // The same exchange as for joining, but for a workspace that already exists locally: `start`
  // gives the code, and `poll` collects the answer once it is approved.
  const { userCode } = await hosted.start(id, hostedServiceOrigin());
  await approve(userCode, "personal");
  await hosted.poll(id);
}

export async function fillWorkspaces(): Promise<void> {
  const { HOME, ORU_DESKTOP_USER_DATA_DIR, ORU_DESKTOP_WORKSPACE, ORU_DESKTOP_MORLEX_ORIGIN } = process.env;
  // The assertions rest on the environment that `prepareDemo` returns, which sets the home, the
  // data folder and the workspace.
  const home = HOME!;
  const directory = ORU_DESKTOP_USER_DATA_DIR!;
  const workspaces = new WorkspaceManager();
  await workspaces.initialize();
  // Takes a function instead of a list, so that it can see the workspaces created further down,
  // such as the notebook's.
  const registry = new WorkspaceContentRegistry(directory, () => workspaces.getWorkspaces());

  await workspaces.createWorkspace("fairshare", ORU_DESKTOP_WORKSPACE!);
  const folder = join(home, "Azores in June");
  // The folder is made first, as the workspace is created on top of it. A folder left from an
  // earlier fill makes this throw.
  mkdirSync(folder);
  const notebook = await workspaces.createWorkspace("Azores in June", folder);
  writeNotebook(registry.get(notebook.id));
  writeDocumentsToDrop(join(home, "Documents to drop"));
  writeSample(process.env);
  addSampleTopic(process.env.MORLEX_COMMS_INDEX!);

  // Everything that needs the hosted service stays in this block. Without an origin the demo still
  // has its local workspaces, documents and messages.
  if (ORU_DESKTOP_MORLEX_ORIGIN) {
    // Nothing listens for notices while the folder is being filled, so the broadcast does nothing.
    const notices = contentNotices({ broadcast() {} });
    // The storage name for secrets is worked out from the data folder and the environment, so both
    // must be those of the profile being filled.
    const { secureStorageName } = resolveProfileIdentity(directory, process.env);
    const secrets = createSecureStrings(() => secureStorageName);
    const { hosted, records } = connectHostedRecords(directory, secrets, notices);
    const onboarding = new HostedOnboardingService(hosted, workspaces);
    // The id is kept because the registry and the proposals below work on this workspace. The
    // agency is only joined.
    const office = await joinWorkspace(onboarding, "example");
    await joinWorkspace(onboarding, "agency");
    const household = await joinWorkspace(onboarding, "household");
    await planGroceries(records, household, { directory, folder: join(home, "Household") });
    // The personal space is connected twice: to the built-in personal workspace, and to a new
    // local one with a folder of its own.
    await connectPersonal(hosted, PERSONAL_CONTENT_WORKSPACE_ID);
    const privateFolder = join(home, "Private");
    mkdirSync(privateFolder);
    await connectPersonal(hosted, (await workspaces.createWorkspace("Ada Example", privateFolder)).id);
    // Comes before the proposals, whose service reaches its stores through this registry.
    registry.configureHosted(hosted, () => office);
    const changes = createChangeProposalService({ directory, stores: registry, records, changed() {} });
    await proposeChanges(changes, records, office);
  }
  // Stays last and outside the block, so that the registry is closed with or without the hosted
  // service.
  registry.close();
}
