import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { writeFileAtomicSync } from "@main/storage/atomic-write";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { entryPoint, installEngines } from "../stand-ins/engine/install.js";
import { writePastSession } from "../stand-ins/engine/past-session.js";
import type { EngineScript } from "./engine-script";
import { tempDir } from "./sandbox";

/** One line of the protocol. */
export type Frame = { type: string; [member: string]: unknown };

type LogEntry = { t: number } & (
  | { kind: "start"; engine: AgentEngineKind; argv: string[]; cwd: string; env: Record<string, string> }
  | { kind: "in" | "out"; frame: Frame }
  | { kind: "signal"; signal: string }
  | { kind: "child"; pid: number }
);

export interface PastSession {
  cwd: string;
  kind?: AgentEngineKind;
  /** Message objects; a text stands for the user's message at even places and the assistant's at odd ones. */
  messages?: (string | Record<string, unknown>)[];
  name?: string;
  parentSession?: string;
  /** When the conversation ended. */
  time?: number;
}

function readProcess(logDir: string, name: string) {
  // The last piece is empty, or a line still being written.
  const lines = readFileSync(join(logDir, name), "utf8").split("\n").slice(0, -1);
  const entries = lines.map((line): LogEntry => JSON.parse(line));
  const [start] = entries;
  if (start?.kind !== "start") return [];
  const { t: startedAt, engine: kind, argv, cwd, env } = start;
  const traffic = {
    received: entries.flatMap((entry) => (entry.kind === "in" ? [entry.frame] : [])),
    sent: entries.flatMap((entry) => (entry.kind === "out" ? [entry.frame] : [])),
    signals: entries.flatMap((entry) => (entry.kind === "signal" ? [entry.signal] : [])),
    children: entries.flatMap((entry) => (entry.kind === "child" ? [entry.pid] : [])),
  };
  return [{ pid: Number.parseInt(name, 10), startedAt, kind, argv, cwd, env, ...traffic }];
}

const ofType = (frames: Frame[], type?: string) => frames.filter((frame) => !type || frame.type === type);

/**
 * Installs the stand-in engines into the current home folder, so call it after `freshHome()`.
 * Hosts started afterwards find them, in this process or as a child that inherits its environment.
 */
export function installEngine(
  script: EngineScript = {},
  { home = process.env.HOME!, kinds = ["oru", "quon"] }: { home?: string; kinds?: AgentEngineKind[] } = {},
) {
  const folder = tempDir("engine");
  const env = { STANDIN_SCRIPT: join(folder, "script.json"), STANDIN_LOG: join(folder, "log") };
  mkdirSync(env.STANDIN_LOG);
  installEngines(home, kinds);
  Object.assign(process.env, env);

  const setScript = (next: EngineScript) => writeFileAtomicSync(env.STANDIN_SCRIPT, JSON.stringify(next));
  setScript(script);

  const allProcesses = () =>
    readdirSync(env.STANDIN_LOG)
      .flatMap((name) => readProcess(env.STANDIN_LOG, name))
      .sort((a, b) => a.startedAt - b.startedAt || a.pid - b.pid);
  const releaseFile = (name: string) => `${env.STANDIN_SCRIPT}.${name}.released`;

  return {
    /** For a host that is given an environment of its own. */
    env,
    /** The settings that make this kind the configured engine. */
    settings: (kind: AgentEngineKind = "oru") => ({ oruExecutablePath: entryPoint(kind), oruEngine: kind }),
    /** Replaces the script, also for engines that already run. */
    script: setScript,
    /** Lets everything go on that waits, or will wait, with `hold: name`. */
    release: (name: string) => writeFileSync(releaseFile(name), ""),
    holdAgain: (name: string) => rmSync(releaseFile(name), { force: true }),
    /** The engines started for a conversation, oldest first. */
    processes: () => allProcesses().filter(({ argv }) => argv.includes("rpc")),
    /** The `-p` runs and package actions, oldest first. */
    oneShots: () => allProcesses().filter(({ argv }) => !argv.includes("rpc") && !argv.includes("--version")),
    /** What all engines have read, or only the commands of one type. */
    received: (type?: string) => allProcesses().flatMap(({ received }) => ofType(received, type)),
    sent: (type?: string) => allProcesses().flatMap(({ sent }) => ofType(sent, type)),
    /** Writes an earlier conversation into an engine's store and returns the file. */
    pastSession: (session: PastSession): string => writePastSession(session, { ...process.env, HOME: home }),
  };
}
