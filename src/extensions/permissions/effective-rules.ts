/*
 * Merges the permission rules of a workspace, the project it is a checkout of and the global file
 * into one list, and reports the first error met. Each file passes through a cache keyed by path,
 * so an unchanged one costs a stat and no parsing. A missing file counts as absent, while an
 * unreadable one yields an error and no rules.
 */
import { readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import {
  assertPlainFile,
  PERMISSION_RULES_FILE_NAME,
  type PermissionRule,
  parsePermissionRules,
  WORKSPACE_CONFIG_DIR,
} from "@shared/permissions/permission-rules";
import { errorMessage } from "@shared/util/errors";

interface LoadedRules {
  mtimeMs: number;
  /** Empty when the file is malformed. */
  rules: PermissionRule[];
  error?: string;
}

interface EffectiveRules {
  rules: PermissionRule[];
  source: "workspace" | "global" | "none";
  error?: string;
}

const cache = new Map<string, LoadedRules>();

function modificationTime(path: string): number | undefined {
  try {
    return statSync(path).mtimeMs;
  } catch {
    return undefined;
  }
}

function readRules(path: string, mtimeMs: number): LoadedRules {
  try {
    assertPlainFile(statSync(path));
    return { mtimeMs, rules: parsePermissionRules(readFileSync(path, "utf8")) };
  } catch (cause) {
    const error = errorMessage(cause);
    console.warn(`[oru-desktop] invalid permission rules file ${path}: ${error}`);
    // The failure is cached under the same time, so a broken file is parsed and warned about once
    // until it changes.
    return { mtimeMs, rules: [], error };
  }
}

function loadRulesFile(path: string): LoadedRules | undefined {
  // Taken before the content is read: a write in between leaves the older time in the cache, and
  // the next call reads again.
  const mtimeMs = modificationTime(path);
  if (mtimeMs === undefined) cache.delete(path);
  else if (cache.get(path)?.mtimeMs !== mtimeMs) cache.set(path, readRules(path, mtimeMs));
  return cache.get(path);
}

const denialsOf = (loaded: LoadedRules | undefined) =>
  loaded?.rules.filter(({ action }) => action === "deny") ?? [];

const loadFolderRules = (folder: string | undefined) =>
  folder ? loadRulesFile(join(folder, WORKSPACE_CONFIG_DIR, PERMISSION_RULES_FILE_NAME)) : undefined;

interface Origin {
  workspaceTrusted?: boolean;
  /** The project that the folder is a checkout of: its rules file may be in no commit. */
  sourceFolder?: string;
}

/**
 * Every denial holds, whoever wrote it. Of what is allowed, a trusted workspace's list replaces the global one, and an
 * untrusted one's counts for nothing.
 */
export function loadEffectiveRules(
  folder: string | undefined,
  globalPath: string | undefined,
  { workspaceTrusted = false, sourceFolder }: Origin = {},
): EffectiveRules {
  const workspace = loadFolderRules(folder);
  const source = loadFolderRules(sourceFolder);
  const global = globalPath ? loadRulesFile(globalPath) : undefined;
  const error = workspace?.error ?? source?.error ?? global?.error;
  // A trusted but malformed file falls through to the global rules, so its error doesn't wipe out
  // what they allow or deny.
  if (workspace && !workspace.error && workspaceTrusted)
    return {
      rules: [...denialsOf(global), ...denialsOf(source), ...workspace.rules],
      source: "workspace",
      error,
    };

  const denials = [...denialsOf(source), ...denialsOf(workspace)];
  if (global) return { rules: [...global.rules, ...denials], source: "global", error };
  // With no global file, an untrusted workspace holding two allowances and no denial gives an
  // empty list and "none"; one denial makes it "workspace".
  return { rules: denials, source: denials.length > 0 ? "workspace" : "none", error };
}
