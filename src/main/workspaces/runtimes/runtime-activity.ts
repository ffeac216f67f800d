import { describeExit, type EngineExit } from "@main/engine/exit-report";
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import type { RpcEvent } from "@shared/engine/events";
import { isBlockingUiRequest } from "@shared/engine/extension-ui";
import type { OruProcessStatus } from "@shared/engine/oru-status";
import {
  type PromptRefusal,
  promptRanWithoutAgent,
  promptRefusal,
  promptResultRefusal,
  reportsNoAgentRun,
  reportsPromptOutcome,
} from "@shared/engine/prompt-outcome";
import type { RpcResponse } from "@shared/engine/rpc";
import { tEnglish } from "@shared/i18n/translate";
import { isFailedAnswer } from "@shared/sessions/failed-answer";
import { followSubagents, isRunSnapshot } from "@shared/subagents/follow-subagents";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import { isMidTurn, type SessionActivity } from "@shared/workspaces/session-runtime";

const PERMISSION_EXTENSION = "oru-desktop-permissions";

/** What a tab is doing, as told by its engine. A private part of the tab's `SessionRuntime`. */
export class RuntimeActivity {
  activity: SessionActivity | null = null;
  promptRefusal: string | undefined;
  /** How the engine ended, if that cut off the latest turn or lost a message. */
  crashReport: string | undefined;

  asksBetweenTurns = false;
  hasQuestion = false;

  private subagents: SubagentTask[] = [];
  private isCompacting = false;
  private engineBeganAt = Number.POSITIVE_INFINITY;
  /** When the workflow that its conversation runs was last written; 0 for none. */
  private workflowWrittenAt = 0;
  /** The current engine reported an error of the permission extension. */
  private permissionsFailed = false;
  private agentRunStarts = 0;
  private lastAnswerFailed = false;
  private wasStopped = false;
  /** `agentRunStarts` when a task prompt was sent whose outcome the engine has yet to report. */
  private runlessPromptRuns: number | null = null;

  constructor(
    private readonly engine: OruRpcManager,
    private readonly onChange: () => void,
    /** The engine has yet to answer a message, which no activity shows. */
    private readonly isAsked: () => boolean,
  ) {
    engine.on("exit", (exit) => this.followExit(exit));
    engine.on("event", (event) => this.followEvent(event));
    engine.on("abort", () => {
      this.wasStopped = true;
    });
  }

  get runningSubagents(): SubagentTask[] {
    return this.subagents.filter(({ status }) => status === "running");
  }

  get worksInBackground(): boolean {
    return this.isCompacting || this.hasAgentsInBackground;
  }

  /** They use tools, as a compaction doesn't. */
  get hasAgentsInBackground(): boolean {
    // One that was written before went with an earlier engine, whatever its file says.
    const runsWorkflow = this.workflowWrittenAt >= this.engineBeganAt;
    return this.runningSubagents.length > 0 || runsWorkflow;
  }

  set(activity: SessionActivity | null): void {
    if (activity === this.activity) return;
    this.activity = activity;
    this.onChange();
  }

  /** Silent: the snapshot of the new status carries the change. */
  followStatus(status: OruProcessStatus): void {
    if (status === "starting") this.permissionsFailed = false;
    if (status !== "running") {
      this.subagents = [];
      this.isCompacting = false;
      this.engineBeganAt = status === "starting" ? Date.now() : Number.POSITIVE_INFINITY;
    }
    // Extensions load before the engine is ready: that failure is this engine's, and running doesn't mend it.
    if (status === "running" && !this.permissionsFailed && this.activity === "failed") this.activity = null;
  }

  /**
   * A task shows "working" until a turn ends it, so a first prompt that starts no turn (a refused one, a local
   * command) has to be settled here.
   */
  async sendTaskPrompt(message: string): Promise<RpcResponse> {
    const { engine } = this;
    const runsBefore = this.agentRunStarts;
    const runStarted = () => this.agentRunStarts !== runsBefore;
    const outcomeIsReported = reportsPromptOutcome(engine.getEngineKind());
    if (outcomeIsReported) this.runlessPromptRuns = runsBefore;

    const reply = await engine.sendCommand({ type: "prompt", message });
    if (outcomeIsReported && this.runlessPromptRuns === null) return reply;
    const refusal = promptRefusal(reply);
    if (refusal) this.settleTask(refusal);
    else if (runStarted()) return reply;
    else if (promptRanWithoutAgent(reply)) this.settleTask(null);
    else if (!outcomeIsReported) {
      const state = await engine.sendCommand({ type: "get_state" });
      if (!runStarted() && reportsNoAgentRun(state)) this.settleTask(null);
    }
    return reply;
  }

  private settleTask(refusal: PromptRefusal | null): void {
    this.runlessPromptRuns = null;
    this.activity = refusal ? "failed" : "completed";
    if (refusal) this.promptRefusal = refusal.reason;
    this.onChange();
  }

  /** For a message that was refused unseen. */
  noteRefusal(reason: string): void {
    if (!isMidTurn(this)) this.activity = "failed";
    this.promptRefusal = reason;
    this.onChange();
  }

  /** The user goes on. */
  forgetFailure(): void {
    this.promptRefusal = undefined;
    this.crashReport = undefined;
  }

  noteWorkflow(writtenAt: number): void {
    this.changeBackground(() => {
      this.workflowWrittenAt = writtenAt;
    });
  }

  private followExit(exit: EngineExit): void {
    appLog.error("oru", "The engine ended by itself", describeExit(exit, tEnglish));
    if (isMidTurn(this) || this.isAsked()) this.crashReport = describeExit(exit);
    this.set("failed");
  }

  private followEvent(event: RpcEvent): void {
    this.changeBackground(() => this.followBackground(event));
    switch (event.type) {
      case "agent_start":
        this.agentRunStarts++;
        this.lastAnswerFailed = false;
        this.wasStopped = false;
        this.forgetFailure();
        this.set("working");
        break;
      case "message_end":
        if (event.message?.role === "assistant") this.lastAnswerFailed = isFailedAnswer(event.message);
        break;
      case "agent_end":
      case "session_settled":
      case "agent_settled":
        this.endRun();
        break;
      case "auto_retry_start":
        // The failed run may have ended before.
        if (this.activity === "failed") this.set("completed");
        break;
      case "auto_retry_end":
        if (!event.success && !isMidTurn(this)) this.endRun();
        break;
      case "extension_ui_request":
        if (!isBlockingUiRequest(event)) break;
        this.asksBetweenTurns = !isMidTurn(this);
        this.set("needs-approval");
        break;
      case "extension_error":
        if (!JSON.stringify(event).includes(PERMISSION_EXTENSION)) break;
        appLog.error("oru", "Permission extension failed to load", event);
        this.permissionsFailed = true;
        this.set("failed");
        break;
      case "prompt_result":
        if (this.runlessPromptRuns === this.agentRunStarts) this.settleTask(promptResultRefusal(event));
        break;
    }
  }

  private endRun(): void {
    this.set(this.lastAnswerFailed && !this.wasStopped ? "failed" : "completed");
  }

  private followBackground(event: RpcEvent): void {
    if (event.type === "compaction_start") this.isCompacting = true;
    if (event.type === "compaction_end") this.isCompacting = false;
    const source = this.engine.getEngineKind() === "quon" ? "quon" : "oru-subagents";
    this.subagents = followSubagents(isRunSnapshot(event) ? [] : this.subagents, event, source);
  }

  private changeBackground(change: () => void): void {
    const { worksInBackground } = this;
    change();
    if (this.worksInBackground !== worksInBackground) this.onChange();
  }
}
