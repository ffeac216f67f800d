/*
 * Turns start options into a running engine child in RPC mode. `spawnEngine` drives the steps in
 * order: the argument list, the invocation that carries it, the merged environment, then the spawn
 * itself. The command line is logged from the spawned child, so it shows the arguments as they
 * were really passed. Watching the child and ending it are left to the caller.
 */
import { type ChildProcess, type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { appLog } from "@main/log/app-log";
import { HAS_PROCESS_GROUPS } from "@main/util/reaper";
import type { OruStartOptions } from "@shared/engine/start-options";
import type { OruCli } from "../lookup/oru-cli";
import { escapeCmdSpawn, type Invocation } from "./cmd-escape";
import { buildOruChildEnv } from "./oru-child-temp";
import { buildOruRunEnv } from "./oru-dotenv";

const MAX_SHOWN_ARG = 200;

function modelArgs({ provider, model }: OruStartOptions): string[] {
  // A provider counts only together with a model; alone it is dropped with a warning, and the
  // engine gets neither flag.
  if (model) return provider ? ["--provider", provider, "--model", model] : ["--model", model];
  if (provider) appLog.warn("oru", "Ignoring provider without model; provider requires an explicit model");
  return [];
}

function sessionArgs({
  forkSessionPath,
  sessionPath,
  continueSession,
  noSession,
}: OruStartOptions): string[] {
  // The first match wins: a fork beats a session path, which beats continuing.
  if (forkSessionPath) return ["--fork", forkSessionPath];
  if (sessionPath) return ["--session", sessionPath];
  return continueSession && !noSession ? ["--continue"] : [];
}

function thinkingArgs({ defaultThinkingLevel, args = [] }: OruStartOptions): string[] {
  // Both spellings count, `--thinking high` and `--thinking=high`, so the default never competes
  // with the caller's choice.
  const callerChose = args.some((arg) => arg === "--thinking" || arg.startsWith("--thinking="));
  return defaultThinkingLevel && !callerChose ? ["--thinking", defaultThinkingLevel] : [];
}

export function buildOruArgs(options: OruStartOptions): string[] {
  const session = sessionArgs(options);
  return [
    "--mode",
    "rpc",
    ...(options.noSession ? ["--no-session"] : []),
    ...modelArgs(options),
    // A resumed, forked or continued conversation keeps its own thinking level.
    ...(session.length > 0 ? session : thinkingArgs(options)),
    ...(options.args ?? []),
  ];
}

/** For a start whose `shell` option is the tool's `needsShell`. */
export function buildOruInvocation(
  cli: Pick<OruCli, "script" | "node" | "useNode" | "needsShell">,
  args: readonly string[],
): Invocation {
  return cli.useNode
    ? { file: cli.node, args: [cli.script, ...args] }
    : escapeCmdSpawn(cli.needsShell, cli.script, args);
}

/** For people to read and to try in a terminal. A system prompt would fill the screen. */
export function commandLineOf({ spawnargs }: ChildProcess): string {
  // Cutting comes before quoting, so a shortened argument still gets its closing quote.
  return spawnargs
    .map((arg) => (arg.length > MAX_SHOWN_ARG ? `${arg.slice(0, MAX_SHOWN_ARG)}…` : arg))
    .map((arg) => (/\s/.test(arg) ? JSON.stringify(arg) : arg))
    .join(" ");
}

export function spawnEngine(cli: OruCli, options: OruStartOptions): ChildProcessWithoutNullStreams {
  const { file, args } = buildOruInvocation(cli, buildOruArgs(options));
  const cwd = options.cwd || process.cwd();
  // Later entries win: the caller's variables over the temp folders, those over the host's. The
  // user's .env file only fills names that are still missing.
  const env = buildOruRunEnv(cli.needsShell, { ...process.env, ...buildOruChildEnv(), ...options.env });
  console.log("[Oru] Spawning with cwd:", cwd);
  // Where process groups exist, `detached` makes the child lead its own, which `ownProcess` needs
  // to reach its descendants.
  const child = spawn(file, args, {
    cwd,
    env,
    shell: cli.needsShell,
    detached: HAS_PROCESS_GROUPS,
    windowsHide: true,
  });
  const command = commandLineOf(child);
  console.log("[Oru] Spawn argv     :", command);
  appLog.info("oru", "Starting the engine", command);
  return child;
}
