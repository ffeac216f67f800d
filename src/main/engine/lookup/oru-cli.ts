import { delimiter } from "node:path";
import { appLog } from "@main/log/app-log";
import type { AgentEngineKind, EnginePreference } from "@shared/engine/engine-kind";
import type { OruStartOptions } from "@shared/engine/start-options";
import { environmentOfUser, useProgramFolders } from "../process/program-folders";
import { findNodeBinary } from "./node-binary";
import { normalizeOverride, type OruResolution, resolveOruBinary } from "./oru-binary-resolution";
import { isQuonExecutable } from "./quon-locations";
import { homeOf, RESOLUTION_DEPS } from "./resolution-deps";
import { mergePathEntries } from "./search-path";

export type OruStartFailure =
  { kind: "oru-not-found"; resolution: OruResolution } | { kind: "node-not-found"; node: string };

/** What a start or a one-shot run needs to know of an engine's command-line tool. */
export interface OruCli extends Pick<OruResolution, "script" | "useNode" | "needsShell" | "found"> {
  kind: AgentEngineKind;
  /** Node's path; when it wasn't found, its bare name, which is shown but never started. */
  node: string;
  nodeFound: boolean;
  failureReason: OruStartFailure | null;
}

/** The two settings with all that was found under them; a search that outlives them fills only its own record. */
interface Lookup {
  override: string | null;
  engine: EnginePreference;
  resolution?: Promise<OruResolution>;
  script?: string;
  node?: Promise<string | null>;
  otherEngine?: OruResolution;
}

let lookup: Lookup = { override: null, engine: "auto" };

/** Applies the settings `oruExecutablePath` and `oruEngine`. */
export function setOruExecutableOverride(
  raw: string | null | undefined,
  engine: EnginePreference = "auto",
): void {
  const override = normalizeOverride(raw, homeOf(RESOLUTION_DEPS));
  if (override !== lookup.override || engine !== lookup.engine) lookup = { override, engine };
}

function kindOf({ engine, script, override }: Lookup): AgentEngineKind {
  if (engine !== "auto") return engine;
  return isQuonExecutable(script ?? override ?? "") ? "quon" : "oru";
}

function getNodeBinary(current: Lookup): Promise<string | null> {
  current.node ??= findNodeBinary(RESOLUTION_DEPS);
  return current.node;
}

async function toOruCli(
  resolution: OruResolution,
  kind: AgentEngineKind,
  nodePath: string | null,
): Promise<OruCli> {
  const { script, useNode, needsShell, found } = resolution;
  const node = nodePath ?? (RESOLUTION_DEPS.isWindows ? "node.exe" : "node");
  // The file can vanish after the lookup.
  const nodeFound = !useNode || (nodePath !== null && (await RESOLUTION_DEPS.exists(nodePath)));
  const cli = { kind, script, node, useNode, needsShell, found, nodeFound };
  if (!found) return { ...cli, failureReason: { kind: "oru-not-found", resolution } };
  return { ...cli, failureReason: nodeFound ? null : { kind: "node-not-found", node } };
}

function logResolution(
  { script, found, source, rejectedOverride, useNode, needsShell }: OruResolution,
  node: string | null,
) {
  const presence = (exists: unknown) => (exists ? "(exists)" : "(MISSING)");
  if (rejectedOverride)
    console.warn(`[Oru] Ignoring the configured path, which cannot be used: ${rejectedOverride}`);
  console.log(
    `[Oru] Engine: ${script} ${presence(found)}, source: ${source}, uses node: ${useNode},`,
    `node: ${node ?? "none"} ${useNode ? presence(node) : "(unused)"}, needs shell: ${needsShell}`,
  );
}

async function search(current: Lookup): Promise<OruResolution> {
  const resolution = await resolveOruBinary(RESOLUTION_DEPS, current.override, current.engine);
  current.script = resolution.script;
  // Every later child of the host finds what the user's terminal finds.
  if (resolution.pathEnv)
    useProgramFolders(mergePathEntries(environmentOfUser().PATH ?? "", resolution.pathEnv, delimiter));
  logResolution(resolution, await getNodeBinary(current));
  return resolution;
}

function resolutionOf(current: Lookup): Promise<OruResolution> {
  current.resolution ??= search(current).catch((error) => {
    current.resolution = undefined;
    current.node = undefined;
    throw error;
  });
  return current.resolution;
}

/** Searched once, found or not, until the settings change or a start fails for it. */
export function getOruResolution(): Promise<OruResolution> {
  return resolutionOf(lookup);
}

/**
 * After a start with it has failed: what was missing may be installed by the next one, and what has moved with an
 * update is elsewhere.
 */
export async function forgetUnusableCli({ script, failureReason }: OruCli): Promise<void> {
  if (!failureReason && (await RESOLUTION_DEPS.exists(script))) return;
  const { override, engine, script: lastScript } = lookup;
  lookup = { override, engine, script: lastScript };
}

/** The configured engine's tool. */
export async function getOruCli(): Promise<OruCli> {
  const current = lookup;
  const resolution = await resolutionOf(current);
  return toOruCli(resolution, kindOf(current), await getNodeBinary(current));
}

/** At once, for status records. Until the first search has ended it goes by the settings alone. */
export function getConfiguredEngineKind(): AgentEngineKind {
  return kindOf(lookup);
}

/** The tool of one engine, whatever is configured. */
export async function getOruCliForEngine(engine: AgentEngineKind): Promise<OruCli> {
  const current = lookup;
  const configured = await getOruCli();
  if (configured.kind === engine) return configured;
  const resolution = current.otherEngine ?? (await resolveOruBinary(RESOLUTION_DEPS, null, engine));
  if (resolution.found) current.otherEngine = resolution;
  return toOruCli(resolution, engine, await getNodeBinary(current));
}

/** A session resumes under the engine that wrote it whenever that engine is installed. */
export async function resolveStartCli({ engine }: Pick<OruStartOptions, "engine">): Promise<OruCli> {
  if (!engine) return getOruCli();
  const cli = await getOruCliForEngine(engine);
  if (cli.found) return cli;
  const configured = await getOruCli();
  if (configured.kind !== engine) {
    appLog.warn("oru", `Session engine ${engine} is not installed; starting the configured engine instead`);
  }
  return configured;
}
