import { join } from "node:path";
import { contentAuthority } from "@main/content/store/content-authority";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { sha256 } from "@main/util/digest";
import { canonicalChange } from "@shared/util/canonical";
import { insist } from "./change-error";

export interface ChangeServices {
  /** The application's data folder. */
  directory: string;
  stores: {
    /** The second workspace is the one beside which the personal space is meant. */
    store(workspaceId: string, beside?: string): WorkspaceContentStore | Promise<WorkspaceContentStore>;
  };
  records: Pick<
    ZolReadService,
    "model" | "record" | "recordChanges" | "prepareRecordChanges" | "connectionIdentity" | "connectionScope"
  >;
  /** A proposal or draft of the workspace was written. */
  changed(workspaceId: string): void;
}

/** What the workspace's id stood for when a piece of work began. */
export interface ChangeScope {
  workspaceId: string;
  store: WorkspaceContentStore;
  contentAuthority: string;
  contentRoot: string;
  connection: string;
  /** Where the proposals and drafts are kept. */
  folder: string;
  /** Fails "scope-changed" when the id stands for other pages or records by now. */
  ensureSame(): Promise<void>;
  /** Waits for an answer, which counts only when the scope is still the same. */
  during<Value>(answer: Value | Promise<Value>): Promise<Value>;
}

export async function takeChangeScope(services: ChangeServices, workspaceId: string): Promise<ChangeScope> {
  const taken = await currentScope(services, workspaceId);

  async function ensureSame(): Promise<void> {
    // A workspace that was signed out or removed has no store any more.
    const now = await currentScope(services, workspaceId).catch(() => null);
    insist(now && identityOf(now) === identityOf(taken), "scope-changed");
  }

  return {
    ...taken,
    workspaceId,
    folder: folderOf(services.directory, taken.store, workspaceId),
    ensureSame,
    async during(answer) {
      const value = await answer;
      await ensureSame();
      return value;
    },
  };
}

async function currentScope({ stores, records }: ChangeServices, workspaceId: string) {
  const store = await stores.store(workspaceId);
  const authority = contentAuthority(store);
  insist(authority, "uninitialized");
  return {
    store,
    contentAuthority: authority,
    contentRoot: store.root,
    connection: await records.connectionIdentity(workspaceId),
    connectionScope: await records.connectionScope(workspaceId),
  };
}

/** The store object itself may be opened anew meanwhile. */
const identityOf = ({ store, ...identity }: Awaited<ReturnType<typeof currentScope>>) =>
  canonicalChange(identity);

/** A hosted workspace has one for each sign-in. */
function folderOf(directory: string, { hosted, root }: WorkspaceContentStore, workspaceId: string): string {
  const owner = hosted ? [workspaceId, root] : workspaceId;
  return join(directory, "reviewed-changes", sha256(canonicalChange(owner)));
}
