import { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import { inspectSessionContent } from "@main/sessions/session-metadata";
import { loadAppSettings } from "@main/settings/settings-store";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { plainErrorMessage } from "@main/util/fs-errors";
import { newRecordId } from "@main/util/record-id";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import { reportsNoAgentRun } from "@shared/engine/prompt-outcome";
import type { RpcResponse, SessionState } from "@shared/engine/rpc";
import type { HandedMessage } from "@shared/engine/sent-message";
import { unwrittenChoices } from "@shared/engine/unwritten-choices";
import { pathGroupKey } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { changeOfRights } from "@shared/permissions/engine-rights";
import { stripInjectedPreamble } from "@shared/sessions/planning-preamble";
import { QUON_SUBAGENT_SUBSCRIPTION_LEVEL, type SubagentTask } from "@shared/subagents/subagent-task";
import { createEmitter } from "@shared/util/emitter";
import { stringOf } from "@shared/util/loose";
import {
  isLiveRuntime,
  isMidTurn,
  isWorking,
  type SessionActivity,
  type SessionRuntimeInfo,
} from "@shared/workspaces/session-runtime";
import type { CommandPath, Withdrawable } from "./command-path";
import type { OpenTabs } from "./open-tabs";
import { prepareStartOptions, resumesLatestSession, type StartRequest } from "./oru-start-options";
import { RuntimeActivity } from "./runtime-activity";
import { SentMessages } from "./sent-messages";
import type { SessionReadOptions, WithdrawHint } from "./session-read-options";

/**
 * One open conversation tab: an engine object of its own, bound to at most one session file. It alone changes
 * its fields. Every command takes its place on the tab's path in the moment it is called.
 */
export class SessionRuntime {
  readonly id = newRecordId("rt", 7);
  readonly engine = new OruRpcManager();

  private readonly state: {
    sessionPath: string | null;
    sessionId: string | null;
    /** No session file was ever chosen for it: whatever file it has, this run of the application caused. */
    appCreated: boolean;
    /** Orders eviction. */
    lastActiveAt: number;
    closed: boolean;
  };
  private readGrant: SessionReadOptions | null = null;
  /** Sent ones. Until the engine has answered, neither the activity nor the session file shows them. */
  private unansweredMessages = 0;
  private isOutdated = false;
  /** The next message waits until nothing is under way that has more rights. */
  private holdsMessage = false;
  private readonly turnChanges = createEmitter();
  private readonly turn = new RuntimeActivity(
    this.engine,
    () => {
      this.touch();
      this.emit();
      this.turnChanges.emit();
    },
    () => this.messages.areOut,
  );

  private readonly messages: SentMessages;

  constructor(
    private readonly tabs: OpenTabs,
    readonly workspaceId: string,
    sessionPath: string | null,
    readonly commands: CommandPath,
  ) {
    const appCreated = sessionPath === null;
    this.state = { sessionPath, sessionId: null, appCreated, lastActiveAt: Date.now(), closed: false };
    this.messages = new SentMessages(
      this,
      tabs.messages,
      () => this.emit(),
      // Whoever looks on is told at once; others find it on their return.
      (reason) => this === tabs.active || this.turn.noteRefusal(reason),
    );
    this.engine.on("startup-phase", () => this.emit());
    this.engine.on("status-change", (status) => {
      if (!this.isLive) this.revokeReadGrant();
      this.turn.followStatus(status);
      this.emit();
    });
  }

  get sessionPath(): string | null {
    return this.state.sessionPath;
  }

  get appCreated(): boolean {
    return this.state.appCreated;
  }

  get lastActiveAt(): number {
    return this.state.lastActiveAt;
  }

  get isLive(): boolean {
    return isLiveRuntime(this.engine.getStatus());
  }

  /** The user waits on it: for its work, a start, or a message that the engine has yet to take. */
  get isBusy(): boolean {
    return this.isAnswering || !this.commands.isEmpty;
  }

  /** The end of its engine would cut off its work, or lose a message. */
  get isAnswering(): boolean {
    const messageWaits = this.commands.pending("message") ?? this.commands.pending("task");
    const messageIsOut = this.unansweredMessages > 0 || this.messages.areOut;
    return isWorking(this.turn) || messageIsOut || messageWaits !== undefined;
  }

  get activity(): SessionActivity | null {
    return this.turn.activity;
  }

  get runningSubagents(): SubagentTask[] {
    return this.turn.runningSubagents;
  }

  snapshot(): SessionRuntimeInfo {
    const { sessionPath, sessionId, closed } = this.state;
    const { activity, asksBetweenTurns, worksInBackground, hasQuestion, promptRefusal, crashReport } =
      this.turn;
    const { hasAgentsInBackground } = this.turn;
    const isBetweenTurns = !isMidTurn(this.turn);
    const rights = this.isLive ? this.engine.getRights() : undefined;
    const messages = this.messages.list();
    return {
      runtimeId: this.id,
      workspaceId: this.workspaceId,
      sessionPath,
      sessionId,
      ...this.engine.getStatus(),
      activity,
      ...(asksBetweenTurns && { asksBetweenTurns }),
      ...(worksInBackground && { worksInBackground }),
      ...(isBetweenTurns &&
        worksInBackground &&
        !hasAgentsInBackground &&
        !hasQuestion && { onlyCompacts: true }),
      ...(isBetweenTurns && hasAgentsInBackground && this.holdsMessage && { waitsForAgents: true }),
      ...(hasQuestion && { hasQuestion }),
      active: this.tabs.active === this,
      ...(promptRefusal !== undefined && { promptRefusal }),
      ...(crashReport !== undefined && { crashReport }),
      ...(messages.length > 0 && { messages }),
      ...(rights && { rights }),
      ...(closed && { closed }),
    };
  }

  /** Once closed, only for what goes back to the composer. */
  emit(): void {
    const snapshot = this.snapshot();
    if (snapshot.closed && !snapshot.messages?.some(({ returned }) => returned)) return;
    this.tabs.snapshots.emit(snapshot);
    this.messages.noteTold(snapshot.messages);
  }

  touch(): void {
    this.state.lastActiveAt = Date.now();
  }

  setActivity(activity: SessionActivity | null): void {
    this.turn.set(activity);
  }

  /** Told by whoever holds the questions of all engines. */
  setHasQuestion(hasQuestion: boolean): void {
    if (hasQuestion === this.turn.hasQuestion) return;
    this.turn.hasQuestion = hasQuestion;
    this.emit();
  }

  /** Told by whoever reads the files of the workflows: when the one that runs was last written, or 0. */
  noteWorkflow(writtenAt: number): void {
    this.turn.noteWorkflow(writtenAt);
  }

  // Starting and ending

  /** Joins a start that is under way, whose request then holds. A failed start shows in the status. */
  async start(request: StartRequest = {}): Promise<SessionRuntimeInfo> {
    if (request.sessionPath || request.forkSessionPath) this.state.appCreated = false;
    this.touch();
    const underWay = this.commands.pending("start");
    if (underWay) await underWay;
    else if (this.isLive) await this.refresh();
    else if (!this.state.closed) {
      const earlierStarts = this.tabs.startsInFolderOf(this);
      await this.commands.add("start", (interrupted) => this.launch(request, earlierStarts, interrupted));
    }
    return this.snapshot();
  }

  /** Messages that wait go to the new engine. A task keeps the start it asked for, and with it its new session. */
  restart(request: StartRequest = {}): Promise<SessionRuntimeInfo> {
    if (!this.commands.pending("task")) {
      this.commands.withdraw("start");
      // A running turn ends with its engine; no event would ever clear its activity.
      if (isMidTurn(this.turn)) this.turn.set(null);
    }
    this.endEngine();
    return this.start(request);
  }

  /**
   * Brings a change of trust to an engine that runs or is about to. A start under way begins again as it was
   * asked for, so that a fork stays a fork and a new session new. A running turn is never cut off: the next
   * message brings the change.
   */
  async renewEngine(): Promise<void> {
    const underWay = this.commands.pending("start");
    if (underWay) {
      this.endEngine();
      await underWay;
    } else if (this.isLive) {
      const choices = await this.choicesToKeep();
      const runsTurn = await this.isRunningTurn().catch(() => true);
      if (!runsTurn) await this.restart({ ...choices, withResumePreference: true });
    }
  }

  /** For what an engine reads only at its start. */
  renewBeforeNextMessage(): void {
    this.isOutdated = true;
  }

  /** After another choice of mode: a message that waits may be free to go. */
  reconsiderRights(): void {
    this.holdsMessage = false;
    this.turnChanges.emit();
  }

  /** Ends the engine and all that waits for it; the tab and its session file stay. */
  stop(): void {
    this.commands.withdraw("start", "message", "task");
    this.messages.giveBackWaiting();
    this.turn.set(null);
    this.endEngine();
  }

  /** At quit: what else nobody would know at the next start. */
  commandsSettled(): Promise<void> {
    return this.messages.commandsSettled();
  }

  /** For the table only, which also forgets the tab. */
  close(): void {
    this.state.closed = true;
    this.stop();
  }

  /** Asks the engine which session it works on, as after a fork. Without an answer the tab stays as it is. */
  async refresh(): Promise<void> {
    const reply = await this.engine.sendCommand({ type: "get_state" }).catch(() => null);
    this.applyState(reply?.data);
  }

  // Messages

  /** Calls `deliver` when the engine is fit to run a turn. A message that is stopped before counts as refused. */
  async send(deliver: () => Promise<RpcResponse>): Promise<RpcResponse> {
    const reply = await this.commands.add(
      "message",
      (interrupted) => this.clearForTurn(interrupted),
      () => this.untilAnswered(deliver()),
    );
    return reply ?? { success: false, withdrawn: true, error: t("errors.oru.stoppedBeforeSending") };
  }

  /** The same with a message that the host owns. `deliver` is told whether a run is under way by then. */
  sendOwned(
    handed: HandedMessage,
    deliver: (joinsRun: boolean) => Promise<RpcResponse>,
    kind: Withdrawable = "message",
  ): Promise<RpcResponse> {
    const message = this.messages.take(handed);
    const clear = async (interrupted: AbortSignal) => {
      await this.messages.locate(message);
      // One that didn't start tells its own reason.
      if (!interrupted.aborted && this.isRunning) await this.clearForTurn(interrupted);
      // By now a new conversation has its file.
      if (!interrupted.aborted) await this.messages.locate(message);
    };
    const commit = () => {
      const joinsRun = isMidTurn(this.turn) || this.messages.mayBeginRun;
      this.turn.forgetFailure();
      return this.untilAnswered(this.messages.write(message, joinsRun, () => deliver(joinsRun)));
    };
    return this.messages.settle(message, this.commands.add(kind, clear, commit));
  }

  /** Sends the first prompt of a task; resolves when it is settled as far as the reply tells. */
  async promptTask(prompt: string): Promise<void> {
    const text = stripInjectedPreamble(prompt);
    const handed = {
      id: newRecordId("task", 7),
      runtimeId: this.id,
      text,
      draft: { text, attachments: [] },
    };
    const deliver = () => {
      this.touch();
      return this.turn.sendTaskPrompt(prompt);
    };
    const reply = await this.sendOwned(handed, deliver, "task");
    if (reply.withdrawn && this.engine.getStatus().status === "error") this.turn.set("failed");
  }

  private untilAnswered<Reply>(reply: Promise<Reply>): Promise<Reply> {
    this.unansweredMessages++;
    return reply.finally(() => {
      this.unansweredMessages--;
      this.turnChanges.emit();
    });
  }

  /** Waits for nothing: the messages not yet sent are taken back, and the others have reached the engine. */
  async abort(): Promise<RpcResponse> {
    if (this.commands.pending("task")) this.turn.set(null);
    const tookBack = this.commands.withdraw("message", "task");
    this.messages.giveBackWaiting();
    return tookBack && !this.isRunning ? { success: true } : this.engine.abort();
  }

  /** Ends what works in the background, too. That heeds no abort, but goes with its engine. */
  async abortAll(): Promise<RpcResponse> {
    const reply = await this.abort();
    if (this.turn.worksInBackground) await this.until(() => !isMidTurn(this.turn));
    if (this.turn.worksInBackground) await this.restart();
    return reply;
  }

  /** Records what the user was looking at, just before `message` goes to the engine. */
  prepareConversationPrompt(message: string, surface?: ConversationSurface): WithdrawHint {
    if (surface && surface.workspaceId !== this.workspaceId) {
      throw new Error("Conversation workspace changed; send again in the intended workspace");
    }
    return this.readGrant?.preparePrompt(message, surface) ?? (() => {});
  }

  // The steps

  private async launch(request: StartRequest, earlierStarts: Promise<unknown>, interrupted: AbortSignal) {
    const { engine, tabs } = this;
    this.isOutdated = false;
    const options = await this.prepare(request, earlierStarts, interrupted).catch((error) => {
      if (interrupted.aborted) return;
      engine.failStart(plainErrorMessage(error));
      // After an earlier failure only the reason is new, which the engine doesn't announce.
      this.emit();
    });
    if (!options || interrupted.aborted) return;
    tabs.enforceLiveRuntimeBudget();
    await engine.start(options);

    const changed = await this.changeOfRights();
    if (interrupted.aborted) return;
    if (changed) return this.endEngine();
    if (engine.getEngineKind() === "quon") {
      // Without the subscription the conversation works all the same, only subagents show no progress.
      await engine
        .sendCommand({ type: "set_subagent_subscription", level: QUON_SUBAGENT_SUBSCRIPTION_LEVEL })
        .catch(() => {});
    }
    if (!interrupted.aborted) await this.refresh();
  }

  private async prepare(request: StartRequest, earlierStarts: Promise<unknown>, interrupted: AbortSignal) {
    const options = await prepareStartOptions(this.tabs, this, request, earlierStarts);
    if (interrupted.aborted) return undefined;
    if (resumesLatestSession(options)) this.state.appCreated = false;

    const grant = await this.tabs.sessionReadOptions?.(this.workspaceId, options);
    if (interrupted.aborted) return grant?.revoke();
    this.readGrant = grant ?? null;
    return grant?.options ?? options;
  }

  /** What changes for all engines restarts idle ones only, and only those at hand; the others catch up here. */
  private async clearForTurn(interrupted: AbortSignal): Promise<void> {
    const changed = await this.changeOfRights();
    const isOld = changed !== null || (this.isRunning && this.isOutdated);
    const runsTurn = isOld && (await this.isRunningTurn());
    const request = isOld && !runsTurn ? await this.choicesToKeep() : {};
    if (interrupted.aborted) return;
    if (runsTurn && changed === "narrowed") {
      // The turn may still do what the user has just forbidden, so nothing new is handed to it.
      this.holdsMessage = true;
      this.emit();
      const isOver = () => !isMidTurn(this.turn) && !this.runsUnseen;
      await this.until(() => isOver() || !this.holdsMessage, interrupted);
      this.holdsMessage = false;
      this.emit();
      if (!interrupted.aborted) await this.clearForTurn(interrupted);
      return;
    }
    // The start goes ahead of this step, which then runs again.
    if (isOld && !runsTurn) await this.restart(request);
    else await this.engine.ensurePermissionGate();
  }

  private async choicesToKeep(): Promise<StartRequest> {
    const { sessionPath } = this;
    if (sessionPath && (await inspectSessionContent(sessionPath)) === "non-empty") return {};
    const reply = await this.engine.sendCommand({ type: "get_state" }).catch(() => null);
    return reply?.data ? { ...unwrittenChoices(reply.data), modelIsDefault: true } : {};
  }

  private until(isReached: () => boolean, interrupted?: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const check = () => {
        if (!interrupted?.aborted && !isReached()) return;
        unsubscribe();
        resolve();
      };
      const unsubscribe = this.turnChanges.on(check);
      interrupted?.addEventListener("abort", check, { once: true });
      check();
    });
  }

  private get isRunning(): boolean {
    return this.engine.getStatus().status === "running";
  }

  /** What the user has allowed or forbidden since the running engine was started. */
  private async changeOfRights() {
    const { permissionMode: mode } = await loadAppSettings();
    const held = this.isRunning ? this.engine.getRights() : undefined;
    return held ? changeOfRights(held, { mode, trusted: workspaceTrustStore.isTrusted(held.folder) }) : null;
  }

  /** What no turn shows: work in the background, or a message that may just be opening a turn. */
  private get runsUnseen(): boolean {
    return this.turn.worksInBackground || this.unansweredMessages > 0;
  }

  /** The activity alone can mislead: a task counts as working before its prompt is sent. */
  private async isRunningTurn(): Promise<boolean> {
    const runs =
      isMidTurn(this.turn) && !reportsNoAgentRun(await this.engine.sendCommand({ type: "get_state" }));
    return runs || this.runsUnseen;
  }

  private applyState(reported: Partial<SessionState> | undefined): void {
    const sessionPath = stringOf(reported?.sessionFile) ?? this.sessionPath;
    const owner = sessionPath === null ? null : this.tabs.ownerOfFile(sessionPath);
    if (this.state.closed) return;
    if (owner && owner !== this) {
      appLog.warn(
        "workspaces",
        `Session ${sessionPath} already belongs to runtime ${owner.id}; stopped runtime ${this.id} instead of taking the session over`,
      );
      this.stop();
      this.turn.set("failed");
      return;
    }
    this.state.sessionPath = sessionPath;
    if (sessionPath) this.tabs.begunFiles.add(pathGroupKey(sessionPath));
    this.state.sessionId = stringOf(reported?.sessionId) ?? this.state.sessionId;
    this.emit();
  }

  /** A start that is still on the path has lost its engine, and begins again. */
  private endEngine(): void {
    this.revokeReadGrant();
    this.engine.stop();
    this.commands.repeat("start");
  }

  private revokeReadGrant(): void {
    this.readGrant?.revoke();
    this.readGrant = null;
  }
}
