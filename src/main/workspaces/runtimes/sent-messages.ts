import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { RpcTimeoutError } from "@main/engine/rpc/pending-requests";
import { plainErrorMessage } from "@main/util/fs-errors";
import type { EventOfType, RpcEvent } from "@shared/engine/events";
import {
  promptRanWithoutAgent,
  promptRefusal,
  promptResultRefusal,
  reportsNoAgentRun,
  reportsPromptOutcome,
} from "@shared/engine/prompt-outcome";
import type { RpcResponse } from "@shared/engine/rpc";
import type { HandedMessage, SentMessage } from "@shared/engine/sent-message";
import { t } from "@shared/i18n/translate";
import { listOf } from "@shared/util/loose";
import { followQueue, type QueuePlace } from "./engine-queue";
import { type MessageRecord, type MessageStore, saidInSessions } from "./message-store";
import { comparable, namesCommand, saidText } from "./said-messages";

interface Owned {
  record: MessageRecord;
  /** Settles when the disk has it, or refuses it. */
  kept: Promise<void>;
  isKept: boolean;
  /** "written": to the engine. "said": by the engine, in a run that has yet to end. */
  stage: "waiting" | "written" | "said" | "returned";
  /** The engine has taken it, or its request was given up. */
  isAnswered: boolean;
  isQueued: boolean;
  /** It named a command, which has done something without a run. */
  isDone: boolean;
  /** The engine that has it. */
  pid?: number | null;
  /** How many runs had begun when it was written, and whether one was under way. */
  runsBefore: number;
  joinsRun: boolean;
  /** Its engine has ended; settles when the session file has told whether it was said. */
  verdict?: Promise<void>;
}

interface Tab {
  readonly workspaceId: string;
  readonly sessionPath: string | null;
  readonly engine: OruRpcManager;
}

/**
 * The messages of one tab that the host owns. Each is followed to its end: said in the conversation, done without a
 * run, or given back to the composer.
 */
export class SentMessages {
  private owned: Owned[] = [];
  /** Said, and their runs are over. Kept while others are on their way: no line of these is one of theirs. */
  private over: { record: MessageRecord; noted: Promise<void> }[] = [];
  private steering: QueuePlace[] = [];
  private followUp: QueuePlace[] = [];
  /** Out of the engine's queues, and said next, or dropped if the run ends first. */
  private left: QueuePlace[] = [];
  private runs = 0;
  /** The latest run has begun with what the user said, and whose words those were. */
  private isRunHeard = false;
  private beginner?: Owned;
  private runsAtLastResult = 0;
  /** Of commands that were done by their answer. */
  private resultsToCome = 0;
  /** The latest answer was a refusal, which the engine has yet to report as a result, too. */
  private refusalToCome = false;
  private changesMore = false;
  /** Of those that go back. The page has them with their drafts. */
  private readonly told = new WeakSet<SentMessage>();

  constructor(
    private readonly tab: Tab,
    private readonly store: MessageStore,
    private readonly onChange: () => void,
    private readonly onRefusal: (reason: string) => void,
  ) {
    tab.engine.on("event", (event) => this.followEvent(event));
    tab.engine.on("last-event", ({ pid, event }) => this.followLastEvent(pid, event));
    tab.engine.on("status-change", (status) => {
      if (status !== "running") this.judgeUnsettled();
    });
  }

  /** What the page draws or takes back, in the order in which it was sent. */
  list(): SentMessage[] {
    const firstJudged = this.owned.findIndex(({ verdict }) => verdict);
    return this.owned.flatMap((message, index) => {
      const { record, stage, isKept } = message;
      if (this.isOver(message) || stage === "said") return [];
      const { id, workspaceId, text, sentAt } = record;
      // It must not reach the composer before one that was sent earlier.
      const mayReturn = firstJudged < 0 || index < firstJudged;
      const returned = mayReturn && this.store.returnedMessage(id);
      if (returned && this.told.has(returned))
        return { ...returned, returned: { reason: returned.returned?.reason } };
      if (returned) return returned;
      const isQueued = [...this.steering, ...this.followUp].some((place) => place.id === id);
      return isKept ? { id, workspaceId, text, sentAt, ...(isQueued && { queued: true }) } : [];
    });
  }

  noteTold(messages: readonly SentMessage[] = []): void {
    for (const message of messages) this.told.add(message);
  }

  private isOver({ stage, record }: Owned): boolean {
    return stage === "returned" && !this.store.returnedMessage(record.id);
  }

  /** The end of the engine would lose one, or cut it off. */
  get areOut(): boolean {
    return this.owned.some(({ stage }) => stage === "written");
  }

  /** The running engine has one, with which it may be beginning a run. */
  get mayBeginRun(): boolean {
    return this.owned.some(({ stage, verdict }) => stage === "written" && !verdict);
  }

  take(handed: HandedMessage): Owned {
    const message: Owned = {
      record: this.store.create(handed, this.tab.workspaceId),
      kept: Promise.resolve(),
      isKept: false,
      stage: "waiting",
      isAnswered: false,
      isQueued: false,
      isDone: false,
      runsBefore: 0,
      joinsRun: false,
    };
    this.owned = [...this.owned.filter((other) => !this.isOver(other)), message];
    message.kept = this.keep(message);
    return message;
  }

  /** Resolves when the disk has it, or refuses it, with the conversation that it is meant for. */
  async locate(message: Owned): Promise<void> {
    await message.kept;
    if ((message.record.place?.sessionPath ?? null) !== this.tab.sessionPath)
      await this.store.keepFor(message.record, this.tab.sessionPath);
  }

  private async keep(message: Owned): Promise<void> {
    await this.store.keepFor(message.record, this.tab.sessionPath);
    message.isKept = true;
    this.onChange();
  }

  /** Hands it to the engine, which a run may keep busy. */
  async write(message: Owned, joinsRun: boolean, deliver: () => Promise<RpcResponse>): Promise<RpcResponse> {
    const { status, pid } = this.tab.engine.getStatus();
    if (status !== "running") return withdrawn();
    Object.assign(message, { stage: "written", pid, runsBefore: this.runs, joinsRun });
    return deliver();
  }

  /** `reply` is the engine's, or undefined when the message was taken back on its way. */
  async settle(message: Owned, reply: Promise<RpcResponse | undefined>): Promise<RpcResponse> {
    try {
      const response = (await reply) ?? withdrawn();
      if (response.withdrawn) this.giveBack(message);
      else await this.noteAnswer(message, response);
      return response;
    } catch (error) {
      // The engine is slow, or hangs. That is no refusal, so the message waits on.
      if (error instanceof RpcTimeoutError) return { success: true };
      if (message.verdict) await message.verdict;
      else this.giveBack(message, plainErrorMessage(error));
      throw error;
    }
  }

  private async noteAnswer(message: Owned, response: RpcResponse): Promise<void> {
    const refusal = promptRefusal(response);
    this.refusalToCome = refusal !== null && message.stage !== "returned";
    if (refusal) return this.giveBack(message, refusal.reason);
    message.isAnswered = true;
    if (!promptRanWithoutAgent(response)) {
      this.finishOvertaken();
      return this.finishUnlessRun();
    }
    if (this.owned.includes(message)) this.resultsToCome++;
    this.finish(message);
  }

  /** An Oru engine says nothing when an extension has taken a message; its state does. */
  private async finishUnlessRun(): Promise<void> {
    const { engine } = this.tab;
    const unseen = () => this.owned.filter((message) => this.hasNoPlace(message));
    const before = unseen();
    if (before.length === 0 || reportsPromptOutcome(engine.getEngineKind())) return;
    const { runs } = this;
    const state = await engine.sendCommand({ type: "get_state" }).catch(() => null);
    if (!state || !reportsNoAgentRun(state) || this.runs !== runs) return;
    for (const message of unseen()) if (before.includes(message)) this.finish(message);
  }

  /** The engine has it, but neither in a queue nor in a run of its own. */
  private hasNoPlace({ stage, isAnswered, isQueued, runsBefore, verdict }: Owned): boolean {
    return stage === "written" && isAnswered && !isQueued && runsBefore === this.runs && !verdict;
  }

  /** Those that were just taken off the command path. */
  giveBackWaiting(): void {
    this.together(() => {
      for (const message of this.owned) if (message.stage === "waiting") this.giveBack(message);
    });
  }

  /** Told at once, so that the composer gets what goes back in the order in which it was sent. */
  private together(change: () => void): void {
    this.changesMore = true;
    change();
    this.changesMore = false;
    this.onChange();
  }

  private noteChange(): void {
    if (!this.changesMore) this.onChange();
  }

  private finish(message: Owned, isSaid = message.stage === "said"): void {
    if (message.stage === "returned") return;
    this.owned = this.owned.filter((other) => other !== message);
    const { record } = message;
    if (isSaid) this.over.push({ record, noted: this.store.noteSettled(record.id) });
    else this.store.settle(record.id);
    this.forgetOver();
    this.noteChange();
  }

  private forgetOver(): void {
    if (this.owned.some(({ stage }) => stage !== "returned")) return;
    for (const { record, noted } of this.over.splice(0)) void noted.then(() => this.store.forget(record.id));
  }

  private giveBack(message: Owned, reason?: string): void {
    if (message.stage === "returned" || message.stage === "said") return;
    message.stage = "returned";
    if (reason !== undefined) this.onRefusal(reason);
    this.store.giveBack(message.record, reason);
    this.forgetOver();
    this.noteChange();
  }

  private followEvent(event: RpcEvent): void {
    switch (event.type) {
      case "agent_start":
        this.runs++;
        this.isRunHeard = false;
        this.beginner = undefined;
        break;
      case "queue_update":
        this.followQueues(event);
        break;
      case "message_start":
        if (event.message?.role === "user") this.noteSaid(event);
        break;
      case "agent_end":
      case "session_settled":
      case "agent_settled":
        this.endRun();
        break;
      case "command_output":
        this.notePrinted(this.tab.engine.getStatus().pid);
        break;
      case "prompt_result":
        this.notePromptResult(event);
        break;
      case "response":
        this.noteLateAnswer(event);
        break;
    }
  }

  private followQueues(event: EventOfType<"queue_update">): void {
    const nameNewcomer = (text: string) => {
      const free = this.owned.filter(
        ({ stage, isQueued, joinsRun }) => stage === "written" && joinsRun && !isQueued,
      );
      const message = free.find(({ record }) => comparable(record.text) === comparable(text)) ?? free[0];
      if (!message) return null;
      message.isQueued = true;
      return message.record.id;
    };
    const steering = followQueue(this.steering, listOf(event.steering).map(String), nameNewcomer);
    const followUp = followQueue(this.followUp, listOf(event.followUp).map(String), nameNewcomer);
    this.steering = steering.places;
    this.followUp = followUp.places;
    this.left.push(...steering.left, ...followUp.left);
    this.onChange();
  }

  /** Stamps the event, so that the page need not guess whose words these are. */
  private noteSaid(event: EventOfType<"message_start">): void {
    const message = this.whoseWords(saidText(event.message ?? {}));
    if (!this.isRunHeard) this.beginner = message;
    this.isRunHeard = true;
    if (!message) return;
    message.stage = "said";
    event.sentId = message.record.id;
    // The page hears of the event first.
    queueMicrotask(() => this.together(() => this.finishOvertaken()));
  }

  /** Those that an Oru engine had taken before the one with which it began a run: it did them without one. */
  private finishOvertaken(): void {
    const { beginner, owned } = this;
    if (!beginner || reportsPromptOutcome(this.tab.engine.getEngineKind())) return;
    for (const message of owned.slice(0, Math.max(owned.indexOf(beginner), 0))) {
      const { stage, isAnswered, isQueued, verdict } = message;
      if (stage === "written" && isAnswered && !isQueued && !verdict) this.finish(message);
    }
  }

  private whoseWords(text: string): Owned | undefined {
    const place = this.left.find((other) => comparable(other.text) === text) ?? this.left[0];
    if (place) {
      this.left = this.left.filter((other) => other !== place);
      return this.owned.find(({ record }) => record.id === place.id);
    }
    const sameWords = this.owned.find(
      ({ record, stage }) => stage === "written" && comparable(record.text) === text,
    );
    return sameWords ?? this.beginnerOfRun();
  }

  /** Whose words the engine has rewritten: what it said first in this run is like none that was sent. */
  private beginnerOfRun(): Owned | undefined {
    return this.owned.find(
      ({ stage, isQueued, isDone, runsBefore }) =>
        stage === "written" && !isQueued && !isDone && runsBefore < this.runs,
    );
  }

  private endRun(): void {
    const dropped = this.left.splice(0).map(({ id }) => id);
    this.together(() => {
      for (const message of this.owned) {
        if (message.verdict) continue;
        if (message.stage === "said") this.finish(message);
        else if (dropped.includes(message.record.id)) this.giveBack(message);
      }
    });
    const unheard = this.owned.filter(
      ({ stage, isQueued, runsBefore, verdict }) =>
        stage === "written" && !isQueued && runsBefore < this.runs && !verdict,
    );
    // One of them may have begun a run that was stopped before its first word.
    const stopped = this.isRunHeard ? [] : unheard.filter(({ isAnswered }) => isAnswered);
    if (stopped.length > 0) this.judge(stopped, Promise.resolve());
    // The engine has yet to take the others, or has done them without a run.
    for (const message of unheard) if (!message.verdict) message.runsBefore = this.runs;
    void this.finishUnlessRun();
  }

  /** Should the engine die before its state tells that the command is done, this is all that is known of it. */
  private notePrinted(teller: number | null | undefined): void {
    const command = this.owned.find(
      ({ record, stage, pid, isAnswered, isQueued, isDone, runsBefore, verdict }) =>
        namesCommand(record.text) &&
        pid === teller &&
        stage === "written" &&
        isAnswered &&
        !isQueued &&
        !isDone &&
        (verdict || runsBefore === this.runs),
    );
    if (command) command.isDone = true;
  }

  /** A run's result comes after its end, when the next message may be on its way. */
  private notePromptResult(event: EventOfType<"prompt_result">): void {
    const refusal = promptResultRefusal(event);
    if (refusal && this.refusalToCome) {
      this.refusalToCome = false;
      return;
    }
    const isOfRun = this.runs > this.runsAtLastResult;
    this.runsAtLastResult = this.runs;
    if (!isOfRun && this.resultsToCome > 0) {
      this.resultsToCome--;
      return;
    }
    const message = this.owned.find(
      (other) => this.hasNoPlace(other) || (!isOfRun && this.hasNoPlace({ ...other, isAnswered: true })),
    );
    if (!message) return;
    if (refusal) this.giveBack(message, refusal.reason);
    else this.finish(message);
  }

  /** To a request that was given up. */
  private noteLateAnswer(response: EventOfType<"response">): void {
    const message = this.owned.find(
      ({ stage, isAnswered, verdict }) => stage === "written" && !isAnswered && !verdict,
    );
    if (message && answersMessage(response)) void this.noteAnswer(message, response);
  }

  /** Of a command that an engine did while it was ending, nothing else will tell. */
  private followLastEvent(pid: number | undefined, event: RpcEvent): void {
    if (event.type === "command_output") this.notePrinted(pid);
    if (event.type !== "response" || !answersMessage(event)) return;
    const message = this.owned.find(
      (other) => other.pid === pid && other.stage === "written" && !other.isAnswered,
    );
    if (!message) return;
    const refusal = promptRefusal(event);
    if (refusal) this.giveBack(message, refusal.reason);
    message.isAnswered = true;
    message.isDone = promptRanWithoutAgent(event);
  }

  /** Settles when it is written down which of its commands an ending engine has done. */
  async commandsSettled(): Promise<void> {
    const commands = this.owned.filter(
      ({ record, stage, isQueued, verdict }) =>
        verdict && stage === "written" && !isQueued && namesCommand(record.text),
    );
    if (commands.length === 0) return;
    await Promise.all(commands.map(({ verdict }) => verdict));
    await this.store.settledWritten();
  }

  private judgeUnsettled(): void {
    const open = this.owned.filter(
      ({ stage, verdict }) => !verdict && (stage === "written" || stage === "said"),
    );
    this.steering = [];
    this.followUp = [];
    this.left = [];
    // The results of what its end has cut off never come.
    this.runsAtLastResult = this.runs;
    this.resultsToCome = 0;
    this.refusalToCome = false;
    // An engine that ends may still write down what it was told.
    if (open.length > 0) this.judge(open, this.tab.engine.exited());
  }

  /** Where no event tells any more whether they were said, the session file does. */
  private judge(unsettled: Owned[], fileIsWritten: Promise<void>): void {
    const messages = unsettled.filter(({ isDone }) => !isDone);
    this.together(() => {
      for (const message of unsettled) if (message.isDone) this.finish(message);
    });
    const verdict = fileIsWritten
      .then(() => {
        // Their lines are taken, also while another verdict is awaited.
        const others = this.owned.filter(
          ({ stage, verdict, isDone }) => stage === "said" || (verdict && !isDone),
        );
        const records = [...this.over, ...others].map(({ record }) => record);
        return saidInSessions(records.sort((a, b) => a.sentAt - b.sentAt));
      })
      .then((said) => {
        for (const message of messages) message.verdict = undefined;
        this.together(() => {
          for (const message of messages) {
            if (message.isDone || said.has(message.record)) this.finish(message, !message.isDone);
            else if (message.stage !== "returned") {
              message.stage = "written";
              this.giveBack(message);
            }
          }
        });
      });
    for (const message of messages) message.verdict = verdict;
  }
}

const answersMessage = ({ command }: EventOfType<"response">) =>
  ["prompt", "steer", "follow_up"].includes(command ?? "");

function withdrawn(): RpcResponse {
  return { success: false, withdrawn: true, error: t("errors.oru.stoppedBeforeSending") };
}
