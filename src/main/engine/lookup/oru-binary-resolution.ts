import { join } from "node:path";
import type { EnginePreference } from "@shared/engine/engine-kind";
import type { OruResolutionSource } from "@shared/engine/oru-status";
import { isCmdShim } from "../process/cmd-escape";
import { commonLocations, findCliJsNear, resolveFromPrefix } from "./oru-locations";
import { findQuon, resolveQuonOverride } from "./quon-locations";
import { firstExisting, pathsOf, type ResolutionDeps } from "./resolution-deps";
import { loginShellPath, mergePathEntries, npmGlobalPrefix, whichInPath } from "./search-path";
import { versionManagerPrefixes } from "./version-managers";

export interface OruResolution {
  /** The path or name to start. */
  script: string;
  /** A script, run by Node. */
  useNode: boolean;
  /** A Windows shim, run by the command interpreter. */
  needsShell: boolean;
  source: OruResolutionSource;
  found: boolean;
  /** The configured path when it can't be used, also when the search found something else. */
  rejectedOverride: string | null;
  /** The host's PATH merged with the login shell's. */
  pathEnv: string;
}

type Hit = Pick<OruResolution, "script" | "source">;

interface Search {
  hit: Hit | null;
  rejectedOverride: string | null;
}

const hitFrom = (source: OruResolutionSource, script: string | null): Hit | null =>
  script ? { script, source } : null;

const namesQuon = (override: string | null) => /^quon(\.exe)?$/i.test(override ?? "");

/** The executable setting as a path, the name "quon", or null for auto-detection. */
export function normalizeOverride(raw: string | null | undefined, home: string): string | null {
  const value = (raw ?? "")
    .trim()
    .replace(/^(["'])(.*)\1$/s, "$2")
    .trim();
  if (/^(oru(\.cmd)?)?$/i.test(value)) return null;
  if (value === "~") return home;
  return /^~[\\/]/.test(value) ? join(home, value.slice(2)) : value;
}

async function findBundledQuon(deps: ResolutionDeps): Promise<Hit | null> {
  return hitFrom("bundled", await firstExisting(deps, deps.bundledQuonPath ? [deps.bundledQuonPath] : []));
}

async function findOruOnPath(deps: ResolutionDeps, pathEnv: string): Promise<string | null> {
  const found = await whichInPath(deps, "oru", pathEnv);
  if (!found || !isCmdShim(true, found)) return found;
  return (await findCliJsNear(deps, pathsOf(deps).dirname(found))) ?? found;
}

async function findOruUnderVersionManagers(deps: ResolutionDeps): Promise<string | null> {
  for (const prefix of await versionManagerPrefixes(deps)) {
    const script = await resolveFromPrefix(deps, prefix);
    if (script) return script;
  }
  return null;
}

async function findInstalledOru(deps: ResolutionDeps, pathEnv: string): Promise<Hit | null> {
  const prefix = await npmGlobalPrefix(deps, pathEnv);
  return (
    hitFrom("npm-prefix", prefix && (await resolveFromPrefix(deps, prefix))) ??
    hitFrom("path", await findOruOnPath(deps, pathEnv)) ??
    hitFrom("version-manager", await findOruUnderVersionManagers(deps)) ??
    hitFrom("common-location", await firstExisting(deps, commonLocations(deps)))
  );
}

async function resolveOruOverride(deps: ResolutionDeps, path: string): Promise<string | null> {
  return (await deps.isDirectory(path)) ? resolveFromPrefix(deps, path) : firstExisting(deps, [path]);
}

async function searchQuon(
  deps: ResolutionDeps,
  override: string | null,
  engine: EnginePreference,
  pathEnv: string,
): Promise<Search> {
  if (override && !namesQuon(override)) {
    const hit = hitFrom("override", await resolveQuonOverride(deps, override));
    return { hit, rejectedOverride: hit ? null : override };
  }
  const source = engine === "quon" ? "quon" : "override";
  const hit =
    (await findBundledQuon(deps)) ?? hitFrom(source, await findQuon(deps, pathEnv, { verify: false }));
  return { hit, rejectedOverride: hit || engine === "quon" ? null : override };
}

async function searchOru(
  deps: ResolutionDeps,
  override: string | null,
  engine: EnginePreference,
  pathEnv: string,
): Promise<Search> {
  const configured = hitFrom("override", override && (await resolveOruOverride(deps, override)));
  if (configured) return { hit: configured, rejectedOverride: null };
  const isAuto = engine === "auto";
  const hit =
    (isAuto && !override ? await findBundledQuon(deps) : null) ??
    (await findInstalledOru(deps, pathEnv)) ??
    // Nobody asked for Quon, so a file that is merely named like it isn't enough.
    (isAuto ? hitFrom("quon", await findQuon(deps, pathEnv, { verify: true })) : null);
  return { hit, rejectedOverride: override };
}

function fallbackName(wantsQuon: boolean, isWindows: boolean): string {
  if (wantsQuon) return isWindows ? "quon.exe" : "quon";
  return isWindows ? "oru.cmd" : "oru";
}

export async function resolveOruBinary(
  deps: ResolutionDeps,
  override: string | null,
  engine: EnginePreference = "auto",
): Promise<OruResolution> {
  const hostPath = deps.env.PATH ?? "";
  const shellPath = await loginShellPath(deps);
  const pathEnv = shellPath ? mergePathEntries(hostPath, shellPath, pathsOf(deps).delimiter) : hostPath;

  const wantsQuon = engine === "quon" || namesQuon(override);
  const { hit, rejectedOverride } = await (wantsQuon ? searchQuon : searchOru)(
    deps,
    override,
    engine,
    pathEnv,
  );
  const script = hit?.script ?? fallbackName(wantsQuon, deps.isWindows);
  return {
    script,
    useNode: script.toLowerCase().endsWith(".js"),
    needsShell: isCmdShim(deps.isWindows, script),
    source: hit?.source ?? "fallback",
    found: hit !== null,
    rejectedOverride,
    pathEnv,
  };
}
