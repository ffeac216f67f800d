import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { FileIntakeService } from "@main/intake/file-intake-service";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import type { DestinationService } from "@main/records/trips/destination-service";
import { ensure } from "@main/records/zol-read-error";
import type { CopilotRead } from "@shared/assistant/copilot";
import { ConversationHints } from "../conversation-hints";
import { bindWorkspace, isStillBound, type WorkspaceBinding } from "../workspace-binding";

/** What file intake knows of the texts of files. */
export type IntakeReads = Pick<
  FileIntakeService,
  "privateStore" | "privateSearch" | "privateText" | "pageFiles"
>;

/** What the answers are made of. */
export interface ReadServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  destinations: Pick<DestinationService, "library" | "read">;
  intake?: IntakeReads;
  /** Holds the procedures that agents may load. */
  skillsFolder?: string;
}

export type ReadListener = (read: CopilotRead) => void;

export interface ReadBinding extends WorkspaceBinding {
  hints: ConversationHints;
  onRead?: ReadListener;
}

/** Answers one operation. Its arguments are as the agent gave them. */
export type ReadOperation = (
  services: ReadServices,
  binding: ReadBinding,
  args: Record<string, unknown>,
) => Promise<object>;

export async function bindReads(
  services: ReadServices,
  workspaceId: string,
  onRead?: ReadListener,
): Promise<ReadBinding> {
  const binding = await bindWorkspace(services, workspaceId);
  return { ...binding, hints: new ConversationHints(workspaceId), onRead };
}

export async function ensureBound(services: ReadServices, binding: ReadBinding): Promise<void> {
  ensure(await isStillBound(services, binding), "disconnected");
}
