import { WorkspaceContentError } from "@main/content/content-error";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { workspaceBacklinks } from "./backlinks";
import { createLastResolutions } from "./last-resolutions";
import { resolveWorkspaceReference } from "./resolve-workspace";
import { searchWorkspaceContent, searchWorkspaceReferences } from "./search-workspace";

interface ReferenceHandlerServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  activeWorkspaceId(): string | null;
}

const answer = answering(refusal(WorkspaceContentError), "storage");

/** Finding what a page can point at, and what a reference points at or is pointed at by. */
export function registerReferenceHandlers({ handle }: IpcContext, services: ReferenceHandlerServices): void {
  const { registry, records, activeWorkspaceId } = services;
  const orLast = createLastResolutions(records);

  function activeId(): string {
    const id = activeWorkspaceId();
    if (id === null) throw new WorkspaceContentError("missing");
    return id;
  }

  /** Fails for a workspace whose store can't be reached. */
  const workspaceOf = async (id: unknown = activeId()) => (await registry.store(id)).workspaceId;

  handle("content:search-references", (search) =>
    answer(() => searchWorkspaceReferences(registry, records, search)),
  );
  handle("content:search-workspace", (search) =>
    answer(() => searchWorkspaceContent(registry, records, search)),
  );
  handle("content:resolve-reference", (reference, id) =>
    answer(async () => {
      const workspaceId = await workspaceOf(id);
      return orLast(workspaceId, reference, () =>
        resolveWorkspaceReference(registry, records, workspaceId, reference),
      );
    }),
  );
  handle("content:backlinks", (reference, id) =>
    answer(async () => workspaceBacklinks(registry, records, await workspaceOf(id), reference)),
  );
}
