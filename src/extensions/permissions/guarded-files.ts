import { homedir } from "node:os";
import { dirname, join, relative } from "node:path";
import { isPathWithin } from "@shared/files/path-within";
import { PERMISSION_RULES_FILE_NAME, WORKSPACE_CONFIG_DIR } from "@shared/permissions/permission-rules";
import { mayEdit, type ToolCall } from "../tool-call";
import { gitConfigFiles, isInGitDirectory } from "./git-files";
import { destinations, foldName, namesOf, physicalPath } from "./paths";
import { possiblePaths } from "./shell-text";
import { startupPlaces } from "./startup-files";
import { matchesPattern } from "./wildcards";

// An agent that can write the rules, the permission mode or the list of trusted folders can grant itself everything.

export interface Places {
  cwd: string;
  /** Where the other repositories of a linked task lie. */
  taskFolders?: string[];
  /** It lies in the application's data folder, beside the settings and the trusted folders. */
  globalRulesPath?: string;
  /** Holds the application's own engine extensions, and the texts of their questions. */
  extensionsDir?: string;
}

const CONFIG_DIR_MENTION = new RegExp(`\\${WORKSPACE_CONFIG_DIR}(?![\\w-])`);
const GIT_DIR_MENTION = /(?<![\w-])\.git(?![\w-])/;
/** Globs, brace lists and variables. */
const EXPANSIONS = /\?|\[[^[\]]*\]|\{[^{}]*\}|\$\w*/g;

const mentionsConfigDir = (text: string) => CONFIG_DIR_MENTION.test(foldName(text));

const anyWithin = (places: string[], names: string[]) =>
  places.some((place) => names.some((name) => isPathWithin(foldName(place), foldName(name))));

function guardedPathTest({ cwd, globalRulesPath }: Places): (path: string) => boolean {
  const real = (place: string) => foldName(physicalPath(place, cwd));
  // Each may be a link to a place whose name gives nothing away.
  const ruleFiles = [
    WORKSPACE_CONFIG_DIR,
    join(WORKSPACE_CONFIG_DIR, PERMISSION_RULES_FILE_NAME),
    globalRulesPath,
  ];
  const guarded = ruleFiles.flatMap((place) => (place ? real(place) : []));
  const dataFolder = globalRulesPath && real(dirname(globalRulesPath));
  return (path) =>
    namesOf(path, cwd)
      .map(foldName)
      .some(
        (name) =>
          mentionsConfigDir(name) ||
          guarded.some((place) => isPathWithin(place, name)) ||
          (dirname(name) === dataFolder && name.endsWith(".json")),
      );
}

/** A shell's wildcards stand for a leading dot only where it is written. */
function mayExpandToConfigDir(word: string): boolean {
  const names = foldName(word).replace(EXPANSIONS, "*").split("/");
  return names.some((name) => name.startsWith(".") && matchesPattern(name, WORKSPACE_CONFIG_DIR));
}

export function mayChangePermissions(call: ToolCall, places: Places): boolean {
  const { effect, command = "", paths } = call;
  if (effect === "read") return false;
  const isGuarded = guardedPathTest(places);
  if (effect === "command") {
    // The folder to work in may be named anywhere in the arguments.
    const reachesThem =
      [command, call.input].some(mentionsConfigDir) ||
      foldName(command).includes(PERMISSION_RULES_FILE_NAME) ||
      possiblePaths(command).some((word) => mayExpandToConfigDir(word) || isGuarded(word));
    if (reachesThem || !mayEdit(call)) return reachesThem;
  }
  // A patch, or the call of an unknown tool, may name its files anywhere.
  const mayHideFiles = paths.length === 0 || call.actsAs.length > 0;
  return paths.some(isGuarded) || (mayHideFiles && mentionsConfigDir(call.input));
}

/** Whether an edit writes what the application will run by itself: git's own files, or an engine extension. */
export function mayPlantCode(call: ToolCall, { cwd, extensionsDir }: Places): boolean {
  if (!mayEdit(call)) return false;
  const { paths, input } = call;
  if (paths.length === 0) return GIT_DIR_MENTION.test(foldName(input));
  const places = [...gitConfigFiles(cwd), ...(extensionsDir ? namesOf(extensionsDir, cwd) : [])];
  const names = paths.flatMap((path) => namesOf(path, cwd));
  return names.some(isInGitDirectory) || anyWithin(places, names);
}

/**
 * A home folder that is itself the project holds the settings of every program, and many of them name what is to run. A
 * project below such a folder is an ordinary one.
 */
function isInProject(path: string, project: string, cwd: string): boolean {
  if (!destinations(path, cwd).every((place) => isPathWithin(project, place))) return false;
  const home = physicalPath(homedir(), cwd);
  const isSetting = (name: string) => isPathWithin(home, name) && relative(home, name).startsWith(".");
  // By any of its names: a setting may be a link to where nothing tells that it is one.
  return !(isPathWithin(project, home) && namesOf(path, cwd).some(isSetting));
}

/** Whether an edit leaves the user's project, or writes what the computer runs by itself. */
export function mayReachBeyondProject(call: ToolCall, { cwd, taskFolders = [] }: Places): boolean {
  if (!mayEdit(call)) return false;
  const projects = [cwd, ...taskFolders];
  const roots = projects.map((folder) => physicalPath(folder, cwd));
  const staysInside = call.paths.every((path) => roots.some((root) => isInProject(path, root, cwd)));
  if (call.paths.length === 0 || !staysInside) return true;
  const places = call.paths.flatMap((path) => destinations(path, cwd));
  return anyWithin(
    startupPlaces(projects).flatMap((place) => namesOf(place, cwd)),
    places,
  );
}
