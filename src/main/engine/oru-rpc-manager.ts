/*
 * Starts, supervises and stops the engine process, and passes commands to it and events from it. A
 * start checks the program and the folder, spawns the engine, waits until it is ready and may try
 * again after a crash. Replies settle the pending requests, while other frames go to the
 * listeners. The status decides what is allowed: commands are written only while it is "running".
 * Each start has its own abort signal, which must be checked after every wait, because a stop and
 * a newer start can come in between.
 */
import { stat } from "node:fs/promises";
import { appLog } from "@main/log/app-log";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { EventOfType, RpcEvent } from "@shared/engine/events";
import type { ExtensionUiResponse } from "@shared/engine/extension-ui";
import type {
  OruProcessStatus,
  OruStartupPhase,
  OruStatus,
  StreamingTextSnapshot,
} from "@shared/engine/oru-status";
import type { ResponseTo, RpcCommand } from "@shared/engine/rpc";
import type { OruStartOptions } from "@shared/engine/start-options";
import { type Translate, t, tEnglish } from "@shared/i18n/translate";
import { type EngineRights, rightsIn } from "@shared/permissions/engine-rights";
import { hasPermissionReadyCommand, PERMISSION_ENV } from "@shared/permissions/permission-gate";
import type { Unsubscribe } from "@shared/util/emitter";
import { errorCode, errorMessage } from "@shared/util/errors";
import { isString } from "@shared/util/guards";
import { requestCommandCatalog } from "./command-catalog";
import { describeExit, type EngineExit } from "./exit-report";
import {
  STARTUP_MAX_ATTEMPTS,
  STARTUP_READY_TIMEOUT_MS,
  STARTUP_WAITING_NOTICE_MS,
  STOP_WAIT_MS,
} from "./limits";
import { describeOruStartFailure } from "./lookup/failure-texts";
import { forgetUnusableCli, getConfiguredEngineKind, type OruCli, resolveStartCli } from "./lookup/oru-cli";
import { spawnEngine } from "./process/oru-launch";
import { EngineConnection } from "./rpc/engine-connection";
import { PendingRequests } from "./rpc/pending-requests";
import { awaitReady, type OruStartupTimeouts, type StartupOutcome } from "./rpc/startup";
import { StreamingTextTracker } from "./rpc/streaming-text-tracker";
import { Subscriptions } from "./subscriptions";

interface Notices {
  "status-change": OruProcessStatus;
  "startup-phase": OruStartupPhase;
  /** A running engine ended by itself; a stop raises none. */
  exit: EngineExit;
  /** The running turn was told to end. */
  abort: undefined;
  stderr: string;
  "parse-error": string;
  /** The engine runs, but without the default model, which it refused. */
  "model-refused": string;
  event: RpcEvent;
  /** What an engine still says after it was told to end, maybe beside its successors. */
  "last-event": { pid: number | undefined; event: RpcEvent };
}

/**
 * Maps each event type to its own frame shape, so that a listener for one type gets the narrowed
 * type.
 */
type EventsByType = { [Type in RpcEvent["type"]]: EventOfType<Type> };

const PROTOCOL_VERSION = 2;
const GATE_REFUSAL = "The Oru Desktop permission gate did not load; refusing to run an ungated turn.";

/**
 * Any error of stat counts as "not a folder", a refused access too.
 */
const isFolder = (path: string) =>
  stat(path).then(
    (stats) => stats.isDirectory(),
    () => false,
  );

/** Owns one engine process at a time, and is the only way to talk to it. */
export class OruRpcManager {
  private status: OruProcessStatus = "stopped";
  /**
   * Gathers the engine's stderr during a start, then holds the text of a failed one. getStatus()
   * shows it only with the status "error".
   */
  private errorText = "";
  private startupPhase?: OruStartupPhase;
  private connection?: EngineConnection;
  private runningEngine?: AgentEngineKind;
  private rights?: EngineRights;
  /**
   * Closed by a start that demands the permission extension, and opened once the engine has shown
   * that it is loaded.
   */
  private gateIsClosed = false;
  private startInFlight?: { result: Promise<OruStatus>; abort(): void };
  /** Of every child so far: one that was stopped may still be ending, also beside its successor. */
  private allExited = Promise.resolve();

  private readonly startupTimeouts: OruStartupTimeouts;
  private readonly requests = new PendingRequests();
  private readonly streamingText = new StreamingTextTracker();
  // Apart, so that an engine can't pose as the manager by sending a frame named like a notice.
  private readonly notices = new Subscriptions<Notices>();
  private readonly events = new Subscriptions<EventsByType>();

  constructor({
    waitingNoticeMs = STARTUP_WAITING_NOTICE_MS,
    readyMs = STARTUP_READY_TIMEOUT_MS,
  }: Partial<OruStartupTimeouts> = {}) {
    this.startupTimeouts = { waitingNoticeMs, readyMs };
  }

  /** Listens to a notice of the manager; "event" is every frame the engine publishes. */
  on<Name extends keyof Notices>(name: Name, listener: (notice: Notices[Name]) => void): Unsubscribe {
    return this.notices.on(name, listener);
  }

  /** Listens to the engine's events of one type. */
  onEvent<Type extends keyof EventsByType>(
    type: Type,
    listener: (event: EventsByType[Type]) => void,
  ): Unsubscribe {
    return this.events.on(type, listener);
  }

  removeAllListeners(): void {
    this.notices.clear();
    this.events.clear();
  }

  getStatus(): OruStatus & { engine: AgentEngineKind } {
    return {
      status: this.status,
      pid: this.connection?.pid ?? null,
      error: (this.status === "error" && this.errorText) || null,
      engine: this.getEngineKind(),
      ...(this.startupPhase && { startupPhase: this.startupPhase }),
    };
  }

  /**
   * Before the first spawn this is the configured kind, after it the kind that was spawned last,
   * even when the setting has changed since.
   */
  getEngineKind(): AgentEngineKind {
    return this.runningEngine ?? getConfiguredEngineKind();
  }

  /** Those of the most recent start; the user may have changed them since. */
  getRights(): EngineRights | undefined {
    return this.rights;
  }

  getStreamingText(): StreamingTextSnapshot {
    return this.streamingText.snapshot();
  }

  /** A failed start resolves too, with the status "error". A start right after a stop begins anew. */
  start(options: OruStartOptions = {}): Promise<OruStatus> {
    if (this.status === "running") return Promise.resolve(this.getStatus());
    // Callers that come during a start share its result; their own options are not used.
    if (this.startInFlight) return this.startInFlight.result;

    const controller = new AbortController();
    const { signal } = controller;
    const aborted = new Promise<OruStatus>((resolve) => {
      // stop() raises the signal before it changes the status, so the snapshot still says
      // "starting" and has to be overridden.
      signal.addEventListener("abort", () => resolve({ ...this.getStatus(), status: "stopped" }));
    });
    // An engine that ended by itself leaves its connection in place, and this drops it.
    this.kill();
    this.errorText = "";
    // Runs up to its first wait at once, so the rights and the gate are already the new ones when
    // listeners hear of "starting".
    const finished = this.doStart(options, signal).then(() => this.getStatus());
    const result = Promise.race([aborted, finished]);
    this.startInFlight = { result, abort: () => controller.abort() };
    // Comes after startInFlight is set, so a listener that calls start() or stop() now meets this
    // start.
    this.setStatus("starting");
    return result;
  }

  /** For what goes wrong before there are options to start with. */
  failStart(reason: string): void {
    this.failPreflight(() => reason);
  }

  /** Ends the engine with everything it started, and returns at once. */
  stop(): void {
    // Cleared first and aborted before the status changes: a listener that starts again on
    // "stopped" gets a fresh start, and the old one can no longer act on it.
    const start = this.startInFlight;
    this.startInFlight = undefined;
    this.kill();
    start?.abort();
    this.setStatus("stopped");
  }

  /** For callers that need the engine's files and folder released. Never fails. */
  stopAndWait(timeoutMs = STOP_WAIT_MS): Promise<void> {
    // Taken before the stop, so that a successor started by a status listener isn't waited for.
    const exited = this.exited(timeoutMs);
    this.stop();
    return exited;
  }

  /** Waits for every child so far. Never fails. */
  exited(timeoutMs = STOP_WAIT_MS): Promise<void> {
    // The chain as it stands now; a child adopted later is added to a new promise and doesn't
    // prolong this wait.
    const { allExited } = this;
    return new Promise((resolve) => {
      // Running out of time resolves just as an exit does, so a caller can't tell the two apart.
      const timer = setTimeout(resolve, timeoutMs);
      void allExited.then(() => {
        clearTimeout(timer);
        resolve();
      });
    });
  }

  /** Resolves when a turn may run: the permission extension is loaded, or this start doesn't need it. */
  async ensurePermissionGate(): Promise<void> {
    if (!this.gateIsClosed) return;
    // A refusal leaves the gate closed, so the next call asks the engine again.
    if (!hasPermissionReadyCommand(await requestCommandCatalog(this))) throw new Error(GATE_REFUSAL);
    this.gateIsClosed = false;
  }

  async sendCommand<Command extends RpcCommand>(command: Command): Promise<ResponseTo<Command["type"]>> {
    const connection = this.runningConnection();
    if (!connection) throw new Error(t("errors.oru.processNotRunning"));
    // The id is put in after the command's own members, so it wins over one of theirs;
    // handleFrame() uses the reply to settle the request.
    const response = await this.requests.send(command.type, (id) => connection.write({ ...command, id }));
    return response as ResponseTo<Command["type"]>;
  }

  abort(): Promise<ResponseTo<"abort">> {
    const reply = this.sendCommand({ type: "abort" });
    // Goes out without waiting for the reply, and also when no engine runs and the returned
    // promise is rejected.
    this.notices.emit("abort", undefined);
    return reply;
  }

  sendCommandFireAndForget(command: { type: string; [member: string]: unknown }): void {
    const connection = this.runningConnection();
    connection?.write(command).catch((error) => {
      // A broken pipe means that the engine no longer reads; other write errors are dropped. The
      // comparison keeps a late error of an old engine from marking its successor as stopped.
      if (errorCode(error) === "EPIPE" && connection === this.runningConnection()) this.setStatus("stopped");
    });
  }

  sendExtensionUiResponse(id: string, response: ExtensionUiResponse): void {
    this.sendCommandFireAndForget({ type: "extension_ui_response", id, ...response });
  }

  /**
   * During a start the connection exists already but is withheld, so no command gets through
   * before the engine is ready.
   */
  private runningConnection(): EngineConnection | undefined {
    return this.status === "running" ? this.connection : undefined;
  }

  private async doStart(options: OruStartOptions, signal: AbortSignal): Promise<void> {
    this.rights = rightsIn(options);
    this.gateIsClosed = options.env?.[PERMISSION_ENV.requireMarker] === "1";
    try {
      const { cwd } = options;
      // Without a folder in the options there is nothing to check. If both checks fail, the
      // problem with the program is the one reported.
      const [cli, hasFolder] = await Promise.all([resolveStartCli(options), !cwd || isFolder(cwd)]);
      // After a stop the state may belong to a newer start, so nothing may be reported or spawned
      // from here on.
      if (signal.aborted) return;
      const { failureReason } = cli;
      if (failureReason) this.failPreflight((translate) => describeOruStartFailure(failureReason, translate));
      else if (!hasFolder) this.failPreflight((translate) => translate("errors.oru.cwdMissing", { cwd }));
      else await this.attemptStart(cli, options, signal);
      // Reached after a failed check as well as after failed attempts. It is awaited, so start()
      // resolves only when this is done.
      if (this.status === "error") await forgetUnusableCli(cli);
    } catch (error) {
      if (!signal.aborted) this.failPreflight(() => errorMessage(error));
    }
  }

  /**
   * Takes a function instead of a text, because the logs get it in English and the status in the
   * user's language.
   */
  private failPreflight(describe: (translate: Translate) => string): void {
    console.error("[Oru] Pre-flight failed:", describe(tEnglish));
    appLog.error("oru", "Pre-flight failed", describe(tEnglish));
    this.endStart("error", describe(t));
  }

  /** A crash is tried once more, a time-out is not. A default model that may be the reason is left out then. */
  private async attemptStart(cli: OruCli, given: OruStartOptions, signal: AbortSignal): Promise<void> {
    let options = given;
    // The second attempt mostly fails as the first did.
    const reports = new Set<string>();
    // Has no end condition: it is left when the engine is ready, on an abort, on a time-out or
    // after the last attempt.
    for (let attempt = 1; ; attempt++) {
      const outcome = await this.spawnAndAwaitReady(cli, options, signal);
      // Holds only on the attempt that left the model out, so the notice says that the engine came
      // up without it.
      if (outcome.kind === "ready" && given.model && !options.model) {
        this.notices.emit("model-refused", given.model);
      }
      // Must come before kill(), which would otherwise end the engine of a newer start.
      if (signal.aborted || outcome.kind === "ready" || outcome.kind === "aborted") return;
      this.kill();
      const reason = outcome.kind === "crashed" ? outcome.reason : "";
      // Joins what stderr gave with the reason for the crash. The set drops repeats: two attempts
      // that both end in "bad key" are reported as one "bad key".
      reports.add(`${this.errorText.trim()}\n${reason}`.trim());
      this.errorText = "";
      const detail = [...reports].join("\n\n").trim();
      if (outcome.kind === "timeout") return this.endStart("error", outcome.describe(detail));
      if (attempt === STARTUP_MAX_ATTEMPTS) {
        return this.endStart("error", detail || t("errors.oru.crashedBeforeReady"));
      }
      console.log(`[Oru] Startup crashed before ready (attempt ${attempt}); retrying once`);
      // With a default model "m-1" and the report "unknown model m-1", the next attempt runs
      // without model and provider. A model that isn't the default is kept, and the same options
      // are tried again.
      const isNamed = [given.model, given.provider].some((name) => name && detail.includes(name));
      if (given.modelIsDefault && isNamed) {
        options = { ...given, model: undefined, provider: undefined };
      }
    }
  }

  private async spawnAndAwaitReady(
    cli: OruCli,
    options: OruStartOptions,
    signal: AbortSignal,
  ): Promise<StartupOutcome> {
    let connection: EngineConnection;
    try {
      connection = new EngineConnection(spawnEngine(cli, options));
    } catch (error) {
      // A spawn that throws counts as a crash, so it uses up an attempt and gets into the report
      // like any other.
      return { kind: "crashed", reason: `${errorMessage(error)}\n` };
    }
    this.runningEngine = cli.kind;
    this.startupPhase = "spawning";
    this.adopt(connection);
    return awaitReady(connection, this.startupTimeouts, {
      signal,
      onWaiting: () => {
        this.startupPhase = "waiting-on-engine";
        this.notices.emit("startup-phase", this.startupPhase);
      },
      onReady: () => {
        // Attached only now: an exit during startup is left to the outcome of awaitReady(), so it
        // raises no "exit" notice and can be retried.
        connection.on("exit", (exit) => this.handleExit(exit));
        this.endStart("running");
      },
    });
  }

  private endStart(status: "running" | "error", errorText = ""): void {
    // The start is cleared and the text set before the status changes, so a listener that reads
    // getStatus() or starts again sees the finished state.
    this.startInFlight = undefined;
    this.errorText = errorText;
    this.setStatus(status);
    this.startupPhase = undefined;
  }

  private adopt(connection: EngineConnection): void {
    this.connection = connection;
    this.allExited = this.allExited.then(() => connection.exited);
    connection.on("frame", (frame) => this.handleFrame(frame));
    connection.on("parse-error", (line) => this.notices.emit("parse-error", line));
    connection.on("versions", (versions) => {
      // An offer of [1, 2] is taken up; [1] alone leaves the protocol as it is.
      if (!versions.includes(PROTOCOL_VERSION)) return;
      // Without an answer the engine just keeps to plain lines.
      this.sendCommand({ type: "negotiate_protocol", protocolVersion: PROTOCOL_VERSION }).catch(() => {});
    });
    connection.on("stderr", (text) => {
      if (this.status === "starting") this.errorText += text;
      this.notices.emit("stderr", text);
    });
  }

  private handleFrame(frame: RpcEvent): void {
    // A response that settles no pending request goes on to the listeners like any other frame.
    if (frame.type === "response" && this.requests.complete(frame)) return;
    // Comes before the listeners, so that one asking for the streaming text gets a snapshot that
    // has taken this frame into account.
    this.streamingText.observe(frame);
    this.notices.emit("event", frame);
    // The frame comes from another process, so its type is checked at run time; without a text
    // there, only "event" listeners get it.
    if (isString(frame.type)) this.events.emit(frame.type, frame);
  }

  private handleExit(exit: EngineExit): void {
    this.streamingText.reset();
    // Pending requests are rejected with the reason for the exit, since no reply can come. The
    // status changes before the notice, so an "exit" listener can start again at once.
    this.requests.rejectAll(describeExit(exit));
    this.setStatus("stopped");
    this.notices.emit("exit", exit);
  }

  /**
   * Leaves the status to its callers. It can be called without an engine, and then only clears
   * what is left over.
   */
  private kill(): void {
    this.requests.rejectAll(t("errors.oru.processKilled"));
    const { connection } = this;
    // Late events go out under the old process's pid and not as "event", so they can't be mistaken
    // for a successor's.
    connection?.close((event) => this.notices.emit("last-event", { pid: connection.pid, event }));
    this.connection = undefined;
    this.startupPhase = undefined;
    this.streamingText.reset();
  }

  private setStatus(status: OruProcessStatus): void {
    if (status === this.status) return;
    this.status = status;
    this.notices.emit("status-change", status);
  }
}
