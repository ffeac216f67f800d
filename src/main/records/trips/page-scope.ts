import { contentAuthority, type WorkspaceContentStore } from "@main/content/store/content-store";
import type { ZolReadService } from "../client/zol-read-service";
import { type StoreOf, takeScope } from "../workspace-scope";
import { ensure } from "../zol-read-error";

/** What a service is built with that writes pages from records, and what it uses of the record client. */
export interface PageServiceOptions<Used extends keyof ZolReadService> {
  client: Pick<ZolReadService, Used | "connectionScope">;
  storeOf: StoreOf;
  /** A page or pin of the workspace was written. */
  changed?(workspaceId: string): void;
}

export interface PageScope {
  store: WorkspaceContentStore;
  connection: string;
  /** Waits for an answer. It fails "disconnected" when the workspace has other pages or records by then. */
  during<Value>(answer: Value | Promise<Value>): Promise<Value>;
}

export async function takePageScope(
  { client, storeOf }: PageServiceOptions<never>,
  workspaceId: string,
): Promise<PageScope> {
  const { store, connection, ensureSame } = await takeScope(storeOf, client.connectionScope, workspaceId);
  const authority = contentAuthority(store);
  return {
    store,
    connection,
    async during(answer) {
      const value = await answer;
      await ensureSame();
      ensure(contentAuthority(store) === authority, "disconnected");
      return value;
    },
  };
}
