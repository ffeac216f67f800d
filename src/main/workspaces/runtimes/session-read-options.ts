import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { OruStartOptions } from "@shared/engine/start-options";

/** Takes back the hint of a message that was not sent after all. */
export type WithdrawHint = () => void;

/** Lets one engine process read its workspace's content. */
export interface SessionReadOptions {
  /** The start options with what the engine needs to use the grant. */
  options: OruStartOptions;
  revoke(): void;
  /** Records what the user was looking at, for the agent's reads during that very message. */
  preparePrompt(message: string, surface?: ConversationSurface): WithdrawHint;
}

export type SessionReadHook = (
  workspaceId: string,
  options: OruStartOptions,
) => Promise<SessionReadOptions | null>;
