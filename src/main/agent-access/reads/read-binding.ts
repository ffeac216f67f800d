import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { contentAuthority, type WorkspaceContentStore } from "@main/content/store/content-store";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import type { DestinationService } from "@main/records/trips/destination-service";
import { ensure } from "@main/records/zol-read-error";
import type { ContentReference } from "@shared/content/workspace-references";
import { ConversationHints } from "../conversation-hints";
import type { IntakeReads } from "./intake-reads";

/** What the answers are made of. */
export interface ReadServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  destinations: Pick<DestinationService, "library" | "read">;
  intake?: IntakeReads;
  /** Holds the procedures that agents may load. */
  skillsFolder?: string;
}

/** What an agent has read, for whoever shows it to the user. */
export interface CopilotRead {
  workspaceId: string;
  operation: string;
  title: string;
  at: number;
  reference?: ContentReference;
}

export type ReadListener = (read: CopilotRead) => void;

/** One workspace as it was when an agent was allowed to read it. */
export interface ReadBinding {
  workspaceId: string;
  content: WorkspaceContentStore;
  authority: string | null;
  /** Of the records. */
  connection: string;
  hints: ConversationHints;
  onRead?: ReadListener;
}

/** Answers one operation. Its arguments are as the agent gave them. */
export type ReadOperation = (
  services: ReadServices,
  binding: ReadBinding,
  args: Record<string, unknown>,
) => Promise<object>;

export async function bindWorkspace(
  { registry, records }: ReadServices,
  workspaceId: string,
  onRead?: ReadListener,
): Promise<ReadBinding> {
  const content = await registry.store(workspaceId);
  return {
    workspaceId,
    content,
    authority: contentAuthority(content),
    connection: await records.connectionScope(workspaceId),
    hints: new ConversationHints(workspaceId),
    onRead,
  };
}

/** An agent never reads another folder, account or connection than it was started with. */
export async function ensureBound({ registry, records }: ReadServices, binding: ReadBinding): Promise<void> {
  const { workspaceId, content, authority, connection } = binding;
  ensure((await records.connectionScope(workspaceId)) === connection, "disconnected");
  ensure((await registry.store(workspaceId)) === content, "disconnected");
  ensure(contentAuthority(content) === authority, "disconnected");
}
