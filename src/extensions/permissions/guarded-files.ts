import { homedir } from "node:os";
import { dirname, join, relative } from "node:path";
import { isPathWithin } from "@shared/files/path-within";
import { PERMISSION_RULES_FILE_NAME, WORKSPACE_CONFIG_DIR } from "@shared/permissions/permission-rules";
import { mayEdit, type ToolCall, textsIn } from "../tool-call";
import { gitConfigFiles, isInGitDirectory } from "./git-files";
import { destinations, expandHome, foldName, namesOf, physicalPath, SEPARATORS } from "./paths";
import { foldersEntered, possiblePaths } from "./shell-text";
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

const WORKING_FOLDER = /cwd|dir/i;
/** A command that goes to more is asked about: each of its words would have to be looked for in all of them. */
const MAX_FOLDERS = 20;
/** Each takes some microseconds. */
const MAX_LOOKUPS = 100_000;

const mentionsConfigDir = (text: string) => CONFIG_DIR_MENTION.test(foldName(text));

const anyWithin = (places: string[], names: string[]) =>
  places.some((place) => names.some((name) => isPathWithin(foldName(place), foldName(name))));

/** Whether a path, which may hold wildcards, is the folder or whatever lies right in it. */
function mayEnter(folder: string, path: string): boolean {
  const parts = folder.split(SEPARATORS);
  const names = path.split(SEPARATORS);
  const inside = names.slice(parts.length);
  const isNamed = parts.every((part, index) => {
    const name = names[index] ?? "";
    return name.startsWith(".") === part.startsWith(".") && matchesPattern(name, part);
  });
  return (
    isNamed && inside.length <= 1 && inside.every((name) => name.includes("*") || name.endsWith(".json"))
  );
}

type GuardedPathTest = (path: string, from?: string) => boolean;

function guardedPathTest({ cwd, globalRulesPath }: Places): GuardedPathTest {
  const real = (place: string) => foldName(physicalPath(place, cwd));
  // Each may be a link to a place whose name gives nothing away.
  const ruleFiles = [
    WORKSPACE_CONFIG_DIR,
    join(WORKSPACE_CONFIG_DIR, PERMISSION_RULES_FILE_NAME),
    globalRulesPath,
  ];
  const guarded = ruleFiles.flatMap((place) => (place ? real(place) : []));
  const dataFolders = globalRulesPath ? namesOf(dirname(globalRulesPath), cwd).map(foldName) : [];
  return (path, from = cwd) => {
    const names = namesOf(path, from).map(foldName);
    const pattern = expandHome(path).replace(EXPANSIONS, "*");
    const patterns = pattern.includes("*") ? namesOf(pattern, from).map(foldName) : names;
    return (
      names.some(
        (name) =>
          mentionsConfigDir(name) ||
          guarded.some((place) => isPathWithin(place, name)) ||
          (dataFolders.includes(dirname(name)) && name.endsWith(".json")),
      ) || dataFolders.some((folder) => patterns.some((name) => mayEnter(folder, name)))
    );
  };
}

/** A shell's wildcards stand for a leading dot only where it is written. */
function mayExpandToConfigDir(word: string): boolean {
  const names = foldName(word).replace(EXPANSIONS, "*").split("/");
  return names.some((name) => name.startsWith(".") && matchesPattern(name, WORKSPACE_CONFIG_DIR));
}

/** Where a command may work: its call may name a folder, and the command may go to others. */
function workingFolders(surroundings: ToolCall["surroundings"], entered: string[], cwd: string): string[] {
  const folders = [cwd];
  const named = surroundings.flatMap(([name, value]) => (WORKING_FOLDER.test(name) ? textsIn(value) : []));
  for (const folder of [...named, ...entered])
    folders.push(physicalPath(expandHome(folder).replace(EXPANSIONS, "*"), folders.at(-1) ?? cwd));
  return [...new Set(folders)];
}

function commandReachesPermissions(
  call: ToolCall,
  { cwd, globalRulesPath }: Places,
  isGuarded: GuardedPathTest,
): boolean {
  const { command = "", paths, surroundings, actsAs, input } = call;
  // Of another maker's tool nobody knows which argument names the folder to work in.
  if (mentionsConfigDir(command) || (actsAs.length > 0 && mentionsConfigDir(input))) return true;
  const entered = foldersEntered(command);
  if (foldName(command).includes(PERMISSION_RULES_FILE_NAME) || entered.length > MAX_FOLDERS) return true;
  const folders = workingFolders(surroundings, entered, cwd);
  const words = possiblePaths(command, globalRulesPath ? namesOf(globalRulesPath, cwd) : []);
  if (folders.length * words.length > MAX_LOOKUPS) return true;
  return (
    [...folders, ...paths].some((path) => isGuarded(path)) ||
    words.some((word) => mayExpandToConfigDir(word) || folders.some((folder) => isGuarded(word, folder)))
  );
}

export function mayChangePermissions(call: ToolCall, places: Places): boolean {
  const { effect, paths } = call;
  if (effect === "read") return false;
  const isGuarded = guardedPathTest(places);
  if (effect === "command") {
    const reachesThem = commandReachesPermissions(call, places, isGuarded);
    if (reachesThem || !mayEdit(call)) return reachesThem;
  }
  // A patch, or the call of an unknown tool, may name its files anywhere.
  const mayHideFiles = paths.length === 0 || call.actsAs.length > 0;
  return paths.some((path) => isGuarded(path)) || (mayHideFiles && mentionsConfigDir(call.input));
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
