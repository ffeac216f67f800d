import type { ChildProcessWithoutNullStreams } from "node:child_process";
import { appLog } from "@main/log/app-log";
import type { RpcEvent } from "@shared/engine/events";
import type { Unsubscribe } from "@shared/util/emitter";
import { isObject } from "@shared/util/guards";
import type { EngineExit } from "../exit-report";
import { LAST_WORDS_LENGTH, LINES_PER_TURN, MAX_FRAME_DEPTH, OUTPUT_GRACE_MS } from "../limits";
import { commandLineOf } from "../process/oru-launch";
import { type OwnedProcess, ownProcess, type ProcessExit } from "../process/owned-process";
import { Subscriptions } from "../subscriptions";
import { LineSplitter } from "./line-splitter";
import { nestsDeeperThan, parseLine } from "./parse-line";
import { type Frame, RpcFrameDecoder } from "./rpc-frame-decoder";

const STARTUP_PROBE_ID = "__startup_probe__";
const STARTUP_PROBE_COMMAND = { type: "get_state", id: STARTUP_PROBE_ID };
const STDERR_LOG_LENGTH = 200;

interface Signals {
  /** At every ready frame and every answer to the probe. */
  ready: undefined;
  /** The protocol versions that a ready frame lists. */
  versions: unknown[];
  frame: RpcEvent;
  "parse-error": string;
  stderr: string;
  "spawn-error": Error;
  /** After the child's last output. */
  exit: EngineExit;
}

/** The line protocol over the pipes of one engine child. */
export class EngineConnection {
  readonly pid: number | undefined;
  /** Resolves when the child is gone and has said its last, also after `close`. */
  readonly exited: Promise<void>;
  sawOutput = false;
  private lastWords = "";
  /** Behind an answer, until whoever asked has heard it. */
  private readonly waiting: string[] = [];
  private isHeld = false;
  private whenThrough?: () => void;

  private readonly process: OwnedProcess;
  private readonly signals = new Subscriptions<Signals>();
  private readonly lines = new LineSplitter();
  private readonly decoder = new RpcFrameDecoder();

  constructor(private readonly child: ChildProcessWithoutNullStreams) {
    this.pid = child.pid;
    this.process = ownProcess(child);
    this.exited = new Promise((resolve) => {
      child.once("close", () => this.afterLines(resolve));
      // What it has started may hold its pipes.
      child.once("exit", () => setTimeout(resolve, OUTPUT_GRACE_MS));
    });
    child.on("error", (error) => this.signals.emit("spawn-error", error));
    child.once("exit", (code, signal) => this.reportExit({ code, signal }));
    // A child that could not be spawned may have no pipes at all.
    if (child.pid === undefined) return;

    // Every write reports its own failure.
    child.stdin.on("error", () => {});
    child.stdout.on("data", (chunk: Buffer) => this.handleOutput(chunk));
    child.stdout.once("end", () => this.handleLines(this.lines.flush()));
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      console.log("[Oru STDERR]:", text.slice(0, STDERR_LOG_LENGTH));
      this.lastWords = (this.lastWords + text).slice(-LAST_WORDS_LENGTH);
      this.signals.emit("stderr", text);
    });
  }

  on<Name extends keyof Signals>(name: Name, listener: (payload: Signals[Name]) => void): Unsubscribe {
    return this.signals.on(name, listener);
  }

  write(message: object): Promise<void> {
    return new Promise((resolve, reject) => {
      this.child.stdin.write(`${JSON.stringify(message)}\n`, (error) => (error ? reject(error) : resolve()));
    });
  }

  probe(): void {
    // An engine that can't be written to shows that by exiting or by timing out.
    this.write(STARTUP_PROBE_COMMAND).catch(() => {});
  }

  /** Whoever has listened hears nothing more; `onLastFrame` hears what the engine says while it ends. */
  close(onLastFrame: (frame: RpcEvent) => void): void {
    this.signals.clear();
    this.on("frame", onLastFrame);
    this.process.terminate();
  }

  private reportExit(exit: ProcessExit): void {
    console.log("[Oru] Process exited with code:", exit.code, "signal:", exit.signal, "pid:", this.pid);
    void this.exited.then(() =>
      this.signals.emit("exit", { ...exit, lastWords: this.lastWords, command: commandLineOf(this.child) }),
    );
  }

  private handleOutput(chunk: Buffer): void {
    this.sawOutput = true;
    const lines = this.lines.push(chunk);
    if (lines.length >= LINES_PER_TURN) {
      const { stdout } = this.child;
      stdout.pause();
      setImmediate(() => stdout.resume());
    }
    this.handleLines(lines);
  }

  /** What an answer settles is settled before the engine's next line is heard, though both came at once. */
  private handleLines(lines: string[]): void {
    this.waiting.push(...lines);
    if (!this.isHeld) this.goOn();
  }

  private goOn(): void {
    this.isHeld = false;
    for (let line = this.waiting.shift(); line !== undefined; line = this.waiting.shift()) {
      const frame = this.readFrame(line);
      try {
        if (frame) this.dispatch(frame);
      } catch (error) {
        // A frame that a listener can't digest must not cost the lines behind it.
        appLog.error("oru", "Could not handle an engine frame", error);
      }
      if (frame?.type !== "response" || this.waiting.length === 0) continue;
      this.isHeld = true;
      setImmediate(() => this.goOn());
      return;
    }
    this.whenThrough?.();
  }

  private afterLines(callback: () => void): void {
    if (this.isHeld) this.whenThrough = callback;
    else callback();
  }

  private readFrame(line: string): Frame | undefined {
    try {
      const value = parseLine(line);
      if (!isObject(value)) throw new Error("rpc frame must be an object");
      const isPiece = value.type === "rpc_chunk";
      if (!isPiece && this.decoder.hasPending()) throw new Error("rpc chunk sequence interrupted");
      const frame = isPiece ? this.decoder.push(value) : value;
      if (nestsDeeperThan(MAX_FRAME_DEPTH, frame)) throw new Error("rpc frame is nested too deeply");
      return frame;
    } catch {
      this.decoder.reset();
      this.signals.emit("parse-error", line);
      return undefined;
    }
  }

  private dispatch(frame: Frame): void {
    if (frame.type === "ready") {
      this.signals.emit("ready", undefined);
      this.decoder.configureLimits(frame);
      const versions = frame.supportedProtocolVersions;
      if (Array.isArray(versions)) this.signals.emit("versions", versions);
    } else if (frame.type === "response" && frame.id === STARTUP_PROBE_ID) {
      this.signals.emit("ready", undefined);
    } else {
      this.signals.emit("frame", frame as RpcEvent);
    }
  }
}
