import { type ConversationSurface, validConversationSurface } from "@shared/content/workspace-conversation";
import type { ConversationCommand, RpcResponse } from "@shared/engine/rpc";

/** Records what the user was looking at, for the agent's reads of this message; returns the way to take it back. */
type PrepareHint = (message: string, surface?: ConversationSurface) => () => void;

/** After a failed or refused send, no hint of the message stays recorded. */
export async function sendConversationCommand(
  send: (command: ConversationCommand) => Promise<RpcResponse>,
  prepare: PrepareHint,
  command: ConversationCommand,
  surface?: unknown,
): Promise<RpcResponse> {
  if (surface !== undefined && !validConversationSurface(surface))
    throw new Error("Invalid conversation context");
  const withdraw = prepare(command.message, surface);
  try {
    const response = await send(command);
    if (response.success === false) withdraw();
    return response;
  } catch (error) {
    withdraw();
    throw error;
  }
}
