import { createKeyedQueue } from "@shared/util/serial-queue";
import type { ZolReadService } from "../client/zol-read-service";
import { type StoreOf, takeWorkspaceScope, type WorkspaceScope } from "../workspace-scope";
import { ZolReadError } from "../zol-read-error";

/** What a service of journaled writes is built with, and what it uses of the record client. */
export interface JournalOptions<Used extends keyof ZolReadService> {
  /** The application's data folder. */
  directory: string;
  client: Pick<ZolReadService, Used>;
  storeOf: StoreOf;
  changed(workspaceId: string): void;
}

/** Runs the writes of a workspace one after another, in the order of the calls and in the scope of their call. */
export function scopedQueue(storeOf: StoreOf, connectionOf: (workspaceId: string) => Promise<string>) {
  const inTurn = createKeyedQueue();
  return <Result>(
    workspaceId: string,
    write: (scope: WorkspaceScope) => Promise<Result>,
  ): Promise<Result> => {
    const taken = takeWorkspaceScope(storeOf, connectionOf, workspaceId);
    // Its failure is the write's, and told in its turn.
    taken.catch(() => {});
    return inTurn(workspaceId, async () => {
      const scope = await taken;
      await scope.ensureSame();
      return write(scope);
    });
  };
}

/** After these refusals nothing was carried out, at this attempt or before, and the same request never will be. */
const SETTLING_CODES = ["invalid", "conflict", "model-changed", "review-required", "unsupported"];

/**
 * Sends a request whose journal is written. `forget` is called when the service refused it for good: it looks first
 * whether it knows the request. After any other failure the request may have been carried out, and its journal is all
 * that can tell.
 */
export async function sendJournaled<Reply>(
  scope: WorkspaceScope,
  send: () => Promise<Reply>,
  forget: () => Promise<void>,
): Promise<Reply> {
  try {
    return await send();
  } catch (error) {
    if (error instanceof ZolReadError && error.definitive && SETTLING_CODES.includes(error.code)) {
      // Another connection's refusal settles nothing.
      await scope.ensureSame();
      await forget();
    }
    throw error;
  }
}
