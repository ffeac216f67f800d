import { blueprintFacts, compactBlueprintVersionText } from "@renderer/content/blueprint-version-text";
import { FAMILY_WORKSPACE_ID } from "@renderer/content/family-workspace";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { HostedCatalogEntry, HostedConnection } from "@shared/hosted/hosted-workspace";
import { isKnownVersion } from "@shared/hosted/verified-version";
import type { Translate } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import { matchesTokens } from "@shared/util/token-search";
import { isHostedWorkspace, type WorkspaceRecord } from "@shared/workspaces/workspace";

export interface WorkspacePickerEntry {
  id: string;
  /** A hosted workspace goes by its name on the service, and a folder by its own, also when it is connected. */
  name: string;
  path: string;
  connection: HostedConnection | null;
  personal: boolean;
  hosted: boolean;
}

export function connectionOf(catalog: HostedCatalogEntry[], id: string | undefined): HostedConnection | null {
  return catalog.find(({ workspaceId }) => workspaceId === id)?.connection ?? null;
}

export function workspaceEntry(
  workspace: WorkspaceRecord,
  catalog: HostedCatalogEntry[],
): WorkspacePickerEntry {
  const { id, path } = workspace;
  const connection = connectionOf(catalog, id);
  const isHosted = isHostedWorkspace(workspace);
  const name = (isHosted && connection?.workspaceName) || workspace.name;
  return { id, name, path, connection, personal: false, hosted: isHosted || connection !== null };
}

/** `reached` is the connection that leads to the personal space, which may be the active workspace's. */
export function personalEntry(reached: HostedConnection | null, t: Translate): WorkspacePickerEntry {
  const hosted =
    !reached?.showsOwnContent &&
    (reached?.binding.visibility === "personal" || reached?.personal !== undefined);
  return {
    id: PERSONAL_CONTENT_WORKSPACE_ID,
    name: t("contentLibrary.personal"),
    path: "",
    connection: hosted ? reached : null,
    personal: true,
    hosted,
  };
}

/** Two accounts may share a workspace: the one that a row writes as, where another row looks the same. */
export function accountAmongAlike(entry: WorkspacePickerEntry, all: WorkspacePickerEntry[]): string {
  const accountOf = ({ connection }: WorkspacePickerEntry) =>
    connection?.accountEmail ?? connection?.accountLabel ?? "";
  const account = accountOf(entry);
  const isAlike = (other: WorkspacePickerEntry) =>
    other.hosted && other.name === entry.name && accountOf(other) !== account;
  return all.some(isAlike) ? account : "";
}

export function matchesQuery({ name, path, connection }: WorkspacePickerEntry, query: string): boolean {
  return matchesTokens(query, [name], [connection?.binding.origin ?? path]);
}

/** Only its record model can tell this workspace's blueprint version. */
export function needsModel({ availability, zol, blueprintVersion }: HostedConnection): boolean {
  return availability === "connected" && zol !== undefined && !isKnownVersion(blueprintVersion);
}

/** After a start, a connection counts as offline until the service has been asked. */
export const isUnconfirmed = ({ availability, checkedAt }: HostedConnection): boolean =>
  availability === "offline" && checkedAt === null;

/** A row's second line. The model is undefined while it is being read, and null when that failed. */
export function describeEntry(
  { hosted, personal, connection }: WorkspacePickerEntry,
  model: ZolModel | null | undefined,
  t: Translate,
  checking = false,
): string {
  if (!hosted) return t("onboarding.localGroup");
  const isPrivate = personal || connection?.binding.visibility === "personal";
  const facts = [t(isPrivate ? "onboarding.onlyYou" : "onboarding.team")];
  if (checking && connection && isUnconfirmed(connection))
    return [...facts, t("onboarding.loading")].join(" · ");
  if (connection?.availability !== "connected") facts.push(t("onboarding.reconnect"));
  if (!isPrivate && connection?.zol?.workspaceId !== FAMILY_WORKSPACE_ID) {
    const waiting = model === undefined && connection && needsModel(connection);
    facts.push(
      waiting ? t("onboarding.loading") : compactBlueprintVersionText(blueprintFacts(model, connection), t),
    );
  }
  return facts.join(" · ");
}
