import type { ChatMessage } from "@renderer/transcript/chat-types";
import type { SentMessage } from "@shared/engine/sent-message";
import { createSerialQueue, type SerialQueue } from "@shared/util/serial-queue";
import { createStaleGuard, type StaleGuard } from "@shared/util/stale-guard";
import { type HandedDraft, keptComposerDrafts, type TakenBack } from "./chat/composer-drafts";
import { createLocalEchoes, type LocalEchoes } from "./chat/local-echoes";

/** A prompt this window sent, as far as its outcome depends on it. */
export interface SentPrompt {
  generation: number;
  runsAtSend: number;
  lineId: string;
  /** By the engine's clock. */
  saidAt?: number;
  /** The call that carries it has come back. */
  replied?: true;
  /** It is known to have run no agent. */
  settled?: true;
}

/** What several slices share and no view shows. */
export interface Memory {
  /** Raised by every change of session or workspace; see `overtaken.ts`. */
  sessionLoadGeneration: number;
  /** One at a time, or the page would take a workspace for active that the host is just leaving. */
  workspaceActivations: SerialQueue;
  activationRequests: StaleGuard;
  /** Session activations and history backfills run on it, one after another. */
  switchPipeline: SerialQueue;
  /** Ends the wait of the session switch that is being coalesced. */
  releaseSwitchWait: (() => void) | null;
  /** The latest switch, until it is done. */
  pendingSwitch: { isCurrent(): boolean } | null;
  pendingLastSessionOpen: Promise<boolean> | null;
  /** The latest one to another or a new session, until the host has made it. */
  chatChange: Promise<void> | null;
  /** The only history load that may still write the chat. */
  historyLoad: { runtimeId: string | null; done?: Promise<void> } | null;
  /** The session file whose history the chat has, or is about to get. */
  loadedFile: string | null;
  /** Lines of the page's own that a history load must not wipe. */
  notices: ChatMessage[];
  localEchoes: LocalEchoes;
  /** By message id: on their way to the host, which has yet to say that it owns them. */
  handedDrafts: Map<string, HandedDraft>;
  takenBack: TakenBack;
  /** By message id: to go back to the composer once their conversations are on view. */
  returned: Map<string, SentMessage>;
  /** A change of the drafts is to be stored at the end of this task. */
  draftsAreDue: boolean;
  agentRunStarts: number;
  /** `agentRunStarts` when the engine last reported a prompt's result. */
  runsAtLastResult: number;
  latestPrompt: SentPrompt | null;
  committedStreamCount: number;
  streamingTextBackfillRuns: boolean;
  sessionListRefreshTimer: ReturnType<typeof setTimeout> | undefined;
}

export function createMemory(): Memory {
  const { handedDrafts, takenBack } = keptComposerDrafts();
  return {
    sessionLoadGeneration: 0,
    workspaceActivations: createSerialQueue(),
    activationRequests: createStaleGuard(),
    switchPipeline: createSerialQueue(),
    releaseSwitchWait: null,
    pendingSwitch: null,
    pendingLastSessionOpen: null,
    chatChange: null,
    historyLoad: null,
    loadedFile: null,
    notices: [],
    localEchoes: createLocalEchoes(),
    handedDrafts,
    takenBack,
    returned: new Map(),
    draftsAreDue: false,
    agentRunStarts: 0,
    runsAtLastResult: 0,
    latestPrompt: null,
    committedStreamCount: 0,
    streamingTextBackfillRuns: false,
    sessionListRefreshTimer: undefined,
  };
}
