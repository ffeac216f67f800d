import type { ChatMessage } from "@renderer/transcript/chat-types";
import { createSerialQueue, type SerialQueue } from "@shared/util/serial-queue";
import { createStaleGuard, type StaleGuard } from "@shared/util/stale-guard";
import type { ComposerDraft } from "./chat/composer-slice";
import { createLocalEchoes, type LocalEchoes } from "./chat/local-echoes";
import { keptSteers, type SentSteer } from "./chat/sent-steers";

/** A prompt this window sent, as far as its outcome depends on it. */
export interface SentPrompt {
  generation: number;
  runsAtSend: number;
  lineId: string;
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
  /** The only history load that may still write the chat. */
  historyLoad: { runtimeId: string | null; done?: Promise<void> } | null;
  /** Lines of the page's own that a history load must not wipe. */
  notices: ChatMessage[];
  localEchoes: LocalEchoes;
  /** Of every conversation, until its engine says them. */
  sentSteers: SentSteer[];
  /** Prompts that wait for their engine, with their workspace's id. */
  waitingDrafts: [string, ComposerDraft][];
  /** By runtime id: the prompts of tasks whose engine has yet to take them. */
  taskPrompts: Map<string, string>;
  agentRunStarts: number;
  /** `agentRunStarts` when the engine last reported a prompt's result. */
  runsAtLastResult: number;
  latestPrompt: SentPrompt | null;
  committedStreamCount: number;
  streamingTextBackfillRuns: boolean;
  sessionListRefreshTimer: ReturnType<typeof setTimeout> | undefined;
}

export function createMemory(): Memory {
  return {
    sessionLoadGeneration: 0,
    workspaceActivations: createSerialQueue(),
    activationRequests: createStaleGuard(),
    switchPipeline: createSerialQueue(),
    releaseSwitchWait: null,
    pendingSwitch: null,
    pendingLastSessionOpen: null,
    historyLoad: null,
    notices: [],
    localEchoes: createLocalEchoes(),
    sentSteers: keptSteers(),
    waitingDrafts: [],
    taskPrompts: new Map(),
    agentRunStarts: 0,
    runsAtLastResult: 0,
    latestPrompt: null,
    committedStreamCount: 0,
    streamingTextBackfillRuns: false,
    sessionListRefreshTimer: undefined,
  };
}
