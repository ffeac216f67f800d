/*
 * Describes the connection behind a grant, personal or of a workspace, and renames a workspace.
 * Name, slug and capabilities come from the workspace's settings where they are set, and otherwise
 * from defaults or the grant's scopes. A rename writes into those same settings, so the next
 * description shows the new name while the slug stays.
 */
import { sha256 } from "@main/util/digest";
import { z } from "zod";
import type { Call } from "./exchange";
import { writeOnce } from "./idempotency";
import { insist, insistCurrent, Refusal } from "./refusal";
import { accountOf, ENTERPRISE, personalContentOf, type Service, type Workspace } from "./service";
import { changeSettings } from "./settings";
import type { Grant } from "./sign-in";

const TRAVEL = { name: "Example Travel", slug: "example-travel" };
const FAMILY = { name: "Example Family", slug: "example-family" };
function defaultsOf({ key, profile }: Workspace) {
  // The enterprise key decides before the profile does, so that workspace has its own name under
  // either profile.
  if (key === ENTERPRISE) return { name: "Morlex Enterprise", slug: "morlex-enterprise" };
  return profile === "family" ? FAMILY : TRAVEL;
}

const nameOf = (workspace: Workspace) => workspace.settings().workspaceName ?? defaultsOf(workspace).name;
export const slugOf = (workspace: Workspace) =>
  workspace.settings().workspaceSlug ?? defaultsOf(workspace).slug;
export const capabilitiesOf = (service: Service, { workspace, scopes }: Grant) =>
  service.workspace(workspace).settings().capabilities ?? scopes;

/** What the desktop learns of its connection. Nothing in it may differ from one read to the next by itself. */
export function describeConnection(service: Service, grant: Grant) {
  const workspace = service.workspace(grant.workspace);
  const settings = workspace.settings();
  const { id: accountId, label, email } = accountOf(grant.account);
  const account = { origin: service.origin, accountId };
  // The workspace id is a digest of fixed words and the account id, so it is equal at each read
  // without being stored.
  const personal = {
    ...account,
    workspaceId: sha256(JSON.stringify(["oru-content/1", "personal", accountId])),
    contentAuthorityId: service.content(personalContentOf(accountId)).authorityId,
    visibility: "personal",
  };
  const common = {
    accountLabel: label,
    accountEmail: email,
    capabilities: capabilitiesOf(service, grant),
    storageAvailable: settings.storageAvailable ?? true,
    availability: settings.availability ?? "connected",
    personal,
  };
  // A personal connection has no slug, rename policy or `zol` part; the account's label stands in
  // for the workspace name.
  if (grant.connectionType === "personal") return { binding: personal, workspaceName: label, ...common };

  const { key, workspaceId, authorityId, recordsId } = workspace;
  const contentAuthorityId = service.content(key).authorityId;
  return {
    binding: { ...account, workspaceId, contentAuthorityId, visibility: "agency" },
    workspaceName: nameOf(workspace),
    workspaceSlug: slugOf(workspace),
    renamePolicy: settings.renamePolicy ?? "allowed",
    ...common,
    zol: { authorityId, workspaceId: recordsId },
  };
}

/**
 * The new name is trimmed before it is measured: "  Alps  " becomes "Alps", and blanks alone are
 * refused. The expected name is compared as sent.
 */
const renameRequest = z.strictObject({
  name: z.string().trim().min(1).max(180),
  expectedName: z.string().min(1),
});

/**
 * The expected name is compared inside the write-once callback, not before it. A repeat of a
 * successful rename still carries the old name and would be refused as outdated if the comparison
 * came first.
 */
export function renameWorkspace(workspace: Workspace, call: Call) {
  if (workspace.settings().renamePolicy === "forbidden") throw new Refusal(403, "rename_forbidden");
  const requestId = call.header("idempotency-key");
  const request = renameRequest.safeParse(call.body);
  insist(requestId && request.success);
  return writeOnce(workspace.state, requestId, call.body, () => {
    insistCurrent(request.data.expectedName === nameOf(workspace));
    const { name } = request.data;
    changeSettings(workspace.state, { workspaceName: name });
    return { workspaceId: workspace.workspaceId, name };
  });
}
