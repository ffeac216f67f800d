import type { Emitter } from "@shared/util/emitter";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRegistry } from "../workspace-registry";
import type { MessageStore } from "./message-store";
import type { SessionReadHook } from "./session-read-options";

/** What a tab asks of the table in which it stands. */
export interface OpenTabs {
  readonly registry: WorkspaceRegistry;
  readonly snapshots: Emitter<[SessionRuntimeInfo]>;
  readonly messages: MessageStore;
  readonly active: object | null;
  /** The session files whose engine has run since the application started, by `pathGroupKey`. */
  readonly begunFiles: Set<string>;
  readonly sessionReadOptions?: SessionReadHook;
  readonly resolveAgentResource: (fileName: string) => string;
  ownerOfFile(path: string): { id: string } | null;
  isBeingDeleted(path: string): boolean;
  assertNotBeingDeleted(path: string): void;
  startsInFolderOf(tab: { workspaceId: string }): Promise<unknown>;
  enforceLiveRuntimeBudget(): void;
}
