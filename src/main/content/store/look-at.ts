import type { ContentSnapshot } from "@shared/content/types";
import type { WorkspaceContentStore } from "./content-store";
import { readState } from "./state";
import { WorkspaceContentService } from "./workspace-content-service";

/** All of a store, only to be looked at: a local one shows its own state, where `snapshot` would copy it. */
export const lookAt = (store: WorkspaceContentStore): ContentSnapshot | Promise<ContentSnapshot> =>
  store instanceof WorkspaceContentService ? readState(store) : store.snapshot();
