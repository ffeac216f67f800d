/*
 * Holds the assistant's conversation in memory, writes it to its file and runs the turns that
 * extend it. In a turn, send claims the service at once, startTurn checks the setup and records
 * the question as pending, and answer awaits the injected reply function; the outcome is then
 * saved and published. Reads and artifacts reported meanwhile are added to that question. Edits
 * between turns, such as a new preference, go through save and need an idle service and a readable
 * file.
 */
import { randomUUID } from "node:crypto";
import { appLog } from "@main/log/app-log";
import { setAsideFile } from "@main/storage/damaged-files";
import {
  type CopilotArtifact,
  type CopilotErrorCode,
  type CopilotMessage,
  type CopilotRead,
  type CopilotSendInput,
  type CopilotSnapshot,
  type CopilotSurface,
  isCopilotArtifact,
  isCopilotRead,
  MAX_MEMORIES,
  MAX_MEMORY_LENGTH,
  MAX_MESSAGE_LENGTH,
  MAX_MESSAGES,
  MAX_SEND_LENGTH,
  MAX_TURN_ARTIFACTS,
  MAX_TURN_READS,
} from "@shared/assistant/copilot";
import { readConversation, withinFileLimit, writeConversation } from "./conversation-file";
import { CopilotFailure } from "./copilot-failure";
import { buildCopilotPrompt } from "./copilot-prompt";

const MAX_READS_JSON_LENGTH = 8_000;

interface CopilotReplyContext {
  surface: CopilotSurface | null;
  onRead(read: CopilotRead): void;
  /** Throws when the conversation can't keep it. */
  onArtifact(artifact: CopilotArtifact): void;
  /** Whether the conversation knows something that is the user's alone. */
  hasReadPersonal(): boolean;
}

/** Makes one reply to a prompt. */
export type CopilotReply = (
  prompt: string,
  signal: AbortSignal,
  context: CopilotReplyContext,
) => Promise<string>;

const newMessage = (
  role: CopilotMessage["role"],
  text: string,
  surface: CopilotSurface | null = null,
): CopilotMessage => ({ id: randomUUID(), role, text, at: Date.now(), surface, state: "complete" });

/** The members that a model may see, and no others. */
function knownMembers(surface: CopilotSurface): CopilotSurface {
  const { view, label, project, task, workspaceId = null, pageId = null, summary } = surface;
  return { version: 1, view, label, project, task, workspaceId, pageId, summary };
}

/**
 * Keeps the one conversation, with at most one reply on its way. Its state is replaced, never changed in place; every
 * state goes out as a copy.
 */
export class CopilotService {
  private data: CopilotSnapshot;
  /**
   * True while the file can't be understood; ensureIdle then refuses whatever would write, until
   * setAside succeeds.
   */
  private storageBroken = false;
  /**
   * Set from the call of send until its turn has ended, so it also covers the setup check, during
   * which data.busy is still false.
   */
  private active: AbortController | null = null;
  private pending?: Promise<CopilotSnapshot>;

  constructor(
    private readonly path: string,
    private readonly reply: CopilotReply,
    private readonly changed: (snapshot: CopilotSnapshot) => void = () => {},
    private readonly setupError: () => Promise<CopilotErrorCode | null> = async () => null,
  ) {
    try {
      this.data = readConversation(path);
    } catch (error) {
      appLog.warn("copilot", "The conversation was left as it is", error);
      // What the user had is worth more than the next message, so nothing is written over it.
      this.storageBroken = true;
      this.data = { version: 1, messages: [], memories: [], busy: false, error: "storage" };
    }
  }

  get isBusy(): boolean {
    return this.data.busy;
  }

  get(): CopilotSnapshot {
    return structuredClone(this.data);
  }

  /** Resolves when the reply has ended, however it did. */
  async send(input: CopilotSendInput): Promise<CopilotSnapshot> {
    this.ensureIdle();
    const controller = new AbortController();
    // Before anything is waited for, so that a second message is refused and this one can be stopped.
    this.active = controller;
    // startTurn runs at once up to its first await. The finally frees the service even if
    // setupError rejects.
    this.pending = this.startTurn(input, controller).finally(() => {
      this.active = null;
    });
    return this.pending;
  }

  async stop(): Promise<CopilotSnapshot> {
    if (!this.active) return this.get();
    this.active.abort();
    // The turn's own promise, so a stop resolves only when the turn has wound down.
    return this.pending ?? this.get();
  }

  /** For a quit, which waits for nothing. */
  shutdown(): void {
    this.active?.abort();
  }

  remember(text: string): CopilotSnapshot {
    this.ensureIdle();
    const { memories } = this.data;
    if (!text.trim() || text.length > MAX_MEMORY_LENGTH || memories.length >= MAX_MEMORIES) {
      throw new Error("Invalid preference");
    }
    const memory = { id: randomUUID(), text: text.trim(), at: Date.now() };
    return this.save({ memories: [...memories, memory] });
  }

  forget(id: string): CopilotSnapshot {
    this.ensureIdle();
    return this.save({ memories: this.data.memories.filter((memory) => memory.id !== id) });
  }

  clear(): CopilotSnapshot {
    this.ensureIdle();
    // Memories stay. With the messages go their personal marks, so hasReadPersonal is false
    // afterwards.
    return this.save({ messages: [], error: null });
  }

  damagedFile(): string | null {
    return this.storageBroken ? this.path : null;
  }

  /** Starts anew beside a conversation that can't be read. One that was mended meanwhile goes on. */
  setAside(): CopilotSnapshot {
    if (!this.storageBroken) return this.get();
    try {
      // storageBroken is cleared only after this has worked; a failure leaves the refusal to write
      // in place.
      this.data = this.readAgain();
    } catch (error) {
      appLog.warn("copilot", "The conversation can't be set aside", error);
      throw new CopilotFailure("storage");
    }
    this.storageBroken = false;
    return this.publish();
  }

  /** What the user asked to be taken to, and what came of it. */
  recordNavigation(text: string, result: string): void {
    this.ensureIdle();
    const request = newMessage("user", text.slice(0, MAX_SEND_LENGTH));
    const receipt = newMessage("assistant", result.slice(0, MAX_MESSAGE_LENGTH));
    this.save({ messages: this.followedBy(request, { ...receipt, source: "navigation" }), error: null });
  }

  private readAgain(): CopilotSnapshot {
    try {
      return readConversation(this.path);
    } catch {
      // Once nothing is left at the path, readConversation returns an empty conversation. If an
      // unreadable file is still there, the second read throws and setAside reports "storage".
      setAsideFile(this.path);
      return readConversation(this.path);
    }
  }

  private ensureIdle(): void {
    if (this.active) throw new CopilotFailure("busy");
    if (this.storageBroken) throw new CopilotFailure("storage");
  }

  private hasReadPersonal(): boolean {
    return this.data.messages.some(({ personal }) => personal);
  }

  private publish(): CopilotSnapshot {
    const snapshot = this.get();
    this.changed(snapshot);
    return snapshot;
  }

  private followedBy(...messages: CopilotMessage[]): CopilotMessage[] {
    return [...this.data.messages, ...messages].slice(-MAX_MESSAGES);
  }

  private set(change: Partial<CopilotSnapshot>): void {
    this.data = { ...this.data, ...change };
  }

  private persist(): void {
    try {
      // The trimmed state also replaces the one in memory, so that what is shown and what is
      // stored stay alike.
      this.data = withinFileLimit(this.data);
      writeConversation(this.path, this.data);
    } catch (error) {
      appLog.warn("copilot", "The conversation can't be saved", error);
      throw new CopilotFailure("storage");
    }
  }

  /** A change that can't be written doesn't happen. */
  private save(change: Partial<CopilotSnapshot>): CopilotSnapshot {
    // Keeping the reference is enough to go back, as set builds a new object and leaves this one
    // untouched.
    const before = this.data;
    try {
      this.set(change);
      this.persist();
    } catch (error) {
      this.data = before;
      throw error;
    }
    return this.publish();
  }

  private async startTurn(input: CopilotSendInput, controller: AbortController): Promise<CopilotSnapshot> {
    const error = await this.setupError();
    if (error) {
      // The message isn't recorded and nothing is written; only the error is shown.
      this.set({ error });
      return this.publish();
    }
    const { text } = input;
    const surface = input.surface && knownMembers(input.surface);
    const prompt = buildCopilotPrompt(this.data, { text, surface });
    const question: CopilotMessage = {
      ...newMessage("user", text.trim(), surface),
      // Handed on from message to message, since the oldest are dropped.
      ...(this.hasReadPersonal() && { personal: true }),
    };
    this.set({ messages: this.followedBy({ ...question, state: "pending" }), busy: true, error: null });
    // A failed or stopped reply ends up in the state instead of being thrown, so the lines below
    // run then too.
    await this.answer(question, prompt, controller);

    this.set({ busy: false });
    try {
      this.persist();
    } catch {
      // The reply stays visible in memory although it couldn't be written; unlike in save, nothing
      // is rolled back.
      this.set({ error: "storage" });
    }
    return this.publish();
  }

  private async answer(
    { id, surface }: CopilotMessage,
    prompt: string,
    controller: AbortController,
  ): Promise<void> {
    const { signal } = controller;
    // Reports that come after a stop or after the end of the turn are dropped, since active is
    // then null or another turn's controller.
    const isCurrent = () => this.active === controller && !signal.aborted;
    try {
      // Stored before the engine is asked: a failed write ends the turn with "storage", and if the
      // process dies later, readConversation finds the question pending and marks it interrupted.
      this.persist();
      this.publish();
      const text = await this.reply(prompt, signal, {
        surface,
        onRead: (read) => isCurrent() && isCopilotRead(read) && this.addRead(id, read),
        onArtifact: (artifact) =>
          isCurrent() && isCopilotArtifact(artifact) && this.addArtifact(id, artifact),
        hasReadPersonal: () => this.hasReadPersonal(),
      });
      signal.throwIfAborted();
      if (!text.trim()) throw new CopilotFailure("model");
      // Failed and interrupted questions don't get this state, which keeps them out of later
      // prompts.
      this.changeMessage(id, () => ({ state: "complete" }));
      const answer = newMessage("assistant", text.slice(0, MAX_MESSAGE_LENGTH), surface);
      this.set({ messages: this.followedBy({ ...answer, truncated: text.length > MAX_MESSAGE_LENGTH }) });
    } catch (error) {
      // An aborted turn shows no error, whatever the reply function threw.
      this.changeMessage(id, () => ({ state: signal.aborted ? "interrupted" : "failed" }));
      const code = error instanceof CopilotFailure ? error.code : "model";
      this.set({ error: signal.aborted ? null : code });
    }
  }

  private changeMessage(id: string, change: (message: CopilotMessage) => Partial<CopilotMessage>): void {
    const messages = this.data.messages.map((message) =>
      message.id === id ? { ...message, ...change(message) } : message,
    );
    this.set({ messages });
  }

  /** Written only at the end of the turn, since an agent may read much at once. */
  private addRead(id: string, read: CopilotRead): void {
    this.changeMessage(id, (message) => {
      const all = [...(message.reads ?? []), structuredClone(read)];
      const reads = all.slice(-MAX_TURN_READS);
      // Drops the oldest until the JSON fits: three reads of 3,500 characters make 10,504 with
      // brackets and commas, so one goes and 7,003 remain. A single read above the limit leaves an
      // empty list, yet its personal mark is still set below.
      while (JSON.stringify(reads).length > MAX_READS_JSON_LENGTH) reads.shift();
      // Marks are added but not reset here: readsTruncated and personal stay from earlier reads
      // when the new one brings neither.
      return {
        reads,
        ...(reads.length < all.length && { readsTruncated: true }),
        ...(read.personal && { personal: true }),
      };
    });
    this.publish();
  }

  private addArtifact(id: string, artifact: CopilotArtifact): void {
    this.changeMessage(id, ({ artifacts = [] }) => {
      // An artifact reported again under its id replaces the earlier one and moves to the end,
      // where the cut to the newest spares it.
      const others = artifacts.filter((known) => known.id !== artifact.id);
      return { artifacts: [...others, structuredClone(artifact)].slice(-MAX_TURN_ARTIFACTS) };
    });
    // Written at once, unlike reads; a storage failure thrown here goes through onArtifact to
    // whoever reported the artifact.
    this.persist();
    this.publish();
  }
}
