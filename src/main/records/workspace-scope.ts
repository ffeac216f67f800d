import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { ensure } from "./zol-read-error";

/** The store that holds a workspace's pages now; fails when it has none. */
export type StoreOf = (workspaceId: string) => WorkspaceContentStore | Promise<WorkspaceContentStore>;

/** What a longer piece of work was begun for: the workspace's pages, and the connection to its records. */
export interface WorkspaceScope {
  store: WorkspaceContentStore;
  connection: string;
  /** Call it after every wait, before anything else is read or written. It fails "disconnected" once either is another. */
  ensureSame(): Promise<void>;
}

/**
 * A store object is replaced with its folder, its sign-in or its hosted workspace. `connectionOf` reads the client's
 * `connectionIdentity` or, where the same connection made anew counts as another, its `connectionScope`.
 */
export async function takeWorkspaceScope(
  storeOf: StoreOf,
  connectionOf: (workspaceId: string) => Promise<string>,
  workspaceId: string,
): Promise<WorkspaceScope> {
  const [store, connection] = await Promise.all([storeOf(workspaceId), connectionOf(workspaceId)]);

  async function isSame(): Promise<boolean> {
    const now = await Promise.all([storeOf(workspaceId), connectionOf(workspaceId)]);
    return now[0] === store && now[1] === connection;
  }

  return {
    store,
    connection,
    // A workspace that was signed out has no store any more.
    ensureSame: async () => ensure(await isSame().catch(() => false), "disconnected"),
  };
}
