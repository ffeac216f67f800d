import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { watchContent } from "@main/content/store/content-authority";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import type { ZolReadService } from "@main/records/client/zol-read-service";

export interface BindingServices {
  registry: Pick<WorkspaceContentRegistry, "store">;
  records: Pick<ZolReadService, "connectionScope">;
}

/** One workspace as it was when an agent was let in. */
export interface WorkspaceBinding {
  workspaceId: string;
  content: WorkspaceContentStore;
  isSameContent(): boolean;
  /** Of the records. */
  connection: string;
}

export async function bindWorkspace(
  { registry, records }: BindingServices,
  workspaceId: string,
): Promise<WorkspaceBinding> {
  const content = await registry.store(workspaceId);
  const connection = await records.connectionScope(workspaceId);
  return { workspaceId, content, isSameContent: watchContent(content), connection };
}

/** An agent never reaches another folder, account or connection than it was started with. */
export async function isStillBound(
  { registry, records }: BindingServices,
  { workspaceId, content, isSameContent, connection }: WorkspaceBinding,
): Promise<boolean> {
  return (
    (await records.connectionScope(workspaceId)) === connection &&
    (await registry.store(workspaceId)) === content &&
    isSameContent()
  );
}
