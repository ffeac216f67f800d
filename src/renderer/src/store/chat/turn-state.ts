import type { StreamingToolCalls } from "@renderer/transcript/chat-types";
import { generateId } from "@renderer/transcript/message-id";

/** The turn on view. */
export interface TurnState {
  /** A turn is open, and the chat shows the streaming bubble. */
  isStreaming: boolean;
  /** The view joined a turn already under way and missed its start. */
  reattachedMidTurn: boolean;
  /** The id that what is streaming will have as a message, so that the chat can keep its element. */
  streamingId: string;
  streamingContent: string;
  streamingThinking: string;
  streamingToolCalls: StreamingToolCalls;
  /** The engine's queues; only their counts are shown. */
  pendingSteering: string[];
  pendingFollowUp: string[];
}

export const JOINED_TURN = { isStreaming: true, reattachedMidTurn: true } as const;
export const CLOSED_TURN = { isStreaming: false, reattachedMidTurn: false } as const;

function emptyBuffers(): Pick<TurnState, keyof TurnState & `streaming${string}`> {
  return {
    streamingId: generateId(),
    streamingContent: "",
    streamingThinking: "",
    streamingToolCalls: new Map(),
  };
}

export function openedTurnState(): Partial<TurnState> {
  return { isStreaming: true, ...emptyBuffers() };
}

/** What a turn leaves when the engine's closing events don't come; without it the streaming bubble would stay. */
export function idleTurnState(): TurnState {
  return { ...CLOSED_TURN, ...emptyBuffers(), pendingSteering: [], pendingFollowUp: [] };
}
