import { watchContent } from "@main/content/store/content-authority";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import type { ZolReadService } from "../client/zol-read-service";
import { type StoreOf, takeWorkspaceScope } from "../workspace-scope";
import { ensure, ZolReadError } from "../zol-read-error";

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
  const scope = await takeWorkspaceScope(storeOf, client.connectionScope, workspaceId);
  const { store, connection } = scope;
  const isSameContent = watchContent(store);

  async function ensureSame(): Promise<void> {
    await scope.ensureSame();
    ensure(isSameContent(), "disconnected");
  }

  return {
    store,
    connection,
    async during(answer) {
      try {
        const value = await answer;
        await ensureSame();
        return value;
      } catch (error) {
        // To a request on its way, the end of its connection looks like a lost network.
        if (error instanceof ZolReadError && error.code === "offline") await ensureSame();
        throw error;
      }
    },
  };
}
