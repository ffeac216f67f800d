import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedBinding, NamedHostedWorkspace } from "@shared/hosted/hosted-workspace";
import { WORKSPACE_COLORS, type WorkspaceRecord } from "@shared/workspaces/workspace";
import type { WorkspaceManager } from "./workspace-manager";

const HOSTED_WORKSPACES_DIR = "hosted-workspaces";
const OWNER_ONLY_FOLDER = 0o700;

const isSameBinding = (a: HostedBinding, b: HostedBinding) => hostedIdentity(a) === hostedIdentity(b);

/** A new hosted workspace gets a scratch folder of the application's own. It is not made active. */
export async function registerHostedWorkspace(
  workspaces: WorkspaceManager,
  id: string,
  { binding, workspaceName }: NamedHostedWorkspace,
): Promise<WorkspaceRecord> {
  const { registry } = workspaces;
  const existing = registry.find(id);
  if (existing?.hostedBinding && !isSameBinding(existing.hostedBinding, binding)) {
    throw new Error("Hosted workspace identity mismatch");
  }
  const path = existing?.path ?? join(getGuiDataPath(HOSTED_WORKSPACES_DIR), id);
  await mkdir(path, { recursive: true, mode: OWNER_ONLY_FOLDER });

  const now = Date.now();
  const base = existing ?? { id, path, createdAt: now, lastActiveAt: now, color: WORKSPACE_COLORS[0] };
  const record: WorkspaceRecord = { ...base, name: workspaceName, kind: "hosted", hostedBinding: binding };
  const previousIndex = registry.all.findIndex((other) => other.id === id);
  registry.put(record);
  await registry.save(() => {
    if (existing) registry.put(existing, previousIndex);
    else registry.remove(id);
  });
  workspaces.files.ensure(id, path);
  return record;
}

/** The hosted service owns the name; the record only follows it. */
export async function syncHostedWorkspaceName(
  { registry }: WorkspaceManager,
  id: string,
  { binding, workspaceName }: NamedHostedWorkspace,
): Promise<void> {
  const record = registry.find(id);
  if (!record?.hostedBinding || !isSameBinding(record.hostedBinding, binding)) return;
  if (record.name === workspaceName) return;
  registry.update(id, { name: workspaceName });
  // Where it can't be stored, the next look at the connection brings it again.
  await registry.save();
}
