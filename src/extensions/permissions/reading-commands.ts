import { readdirSync } from "node:fs";
import { delimiter, isAbsolute, parse, sep } from "node:path";
import { isPathWithin } from "@shared/files/path-within";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import { recordOf } from "@shared/util/loose";
import type { ToolCall } from "../tool-call";
import { statusStartsPrograms } from "./git-files";
import type { Places } from "./guarded-files";
import { physicalPath } from "./paths";
import { denialOf } from "./rule-matching";
import { plainCommands } from "./shell-text";

// Shell commands that can only read, whatever they are given. What isn't certain is left to the user.

/** No option of these writes a file, starts a program or uses the network. */
const READERS = ["ls", "pwd", "cat", "head", "wc", "grep"];
/** `--help` would open a browser, and a wildcard may stand for a file of that name. */
const GIT_STATUS =
  /^git status(?: (?:-[sbz]+|-u(?:no|normal|all)?|--(?:short|branch|long|ignored|show-stash|porcelain(?:=v?[12])?)))*$/;

/** The shell replaces nothing in these but wildcards and the home folder. */
const WORD =
  /(?:--[a-z-]+=)?(?:'[^'\r\n]*'|"(?:[^"$\\`!\r\n]|\\[\w.*+?^[\]-])*")|(?!~[^/\s])[\p{L}\p{N}_./,:=@%+~*?-]+/u;
const WORDS = new RegExp(`^(?:${WORD.source})(?:[ \\t]+(?:${WORD.source}))*$`, "u");
const WILDCARD = /^[^'"]*[*?]/;
const MAY_ENTER_FOLDERS = /\s-(?:-|\w*[rd])/i;
/** Windows signs in at a share to read from it. */
const NETWORK_SHARE = /[\\/]{2}/;
/** To a shell these are letters. */
const ODD_SPACE = /[^\S \t\r\n]/;
const MAX_LENGTH = 1000;

/** Beside the command itself. Others may choose another shell, folder or environment. */
const HARMLESS_ARGUMENTS = ["command", "description", "timeout"];
const SHELLS = ["bash", "sh"];
/** Each lists places that a shell or a program loads code from. */
const CODE_PLACES = [
  "BASH_ENV",
  "ENV",
  "LD_AUDIT",
  "LD_LIBRARY_PATH",
  "LD_PRELOAD",
  "DYLD_INSERT_LIBRARIES",
  "DYLD_LIBRARY_PATH",
];
/** They lead git to another repository, configuration or program, or have it write a log. */
const GIT_REDIRECTIONS =
  /^GIT_(?:DIR|COMMON_DIR|WORK_TREE|INDEX_FILE|EXEC_PATH|CONFIG_(?:COUNT|PARAMETERS)|TRACE)/;

interface Surroundings extends Places {
  rules: PermissionRule[];
  workspaceTrusted?: boolean;
}

const placesIn = (variable: string) => (process.env[variable] || undefined)?.split(delimiter) ?? [];

function holdsProgram(folder: string, names: string[]): boolean {
  try {
    return readdirSync(folder).some((file) => names.includes(parse(file).name.toLowerCase()));
  } catch {
    return false;
  }
}

/** Whether the project could put a program of its own in the place of the one that is named. */
function mayBeReplaced(program: string, { cwd, taskFolders = [] }: Places): boolean {
  const isForeign = (place: string) =>
    !isAbsolute(place) || [cwd, ...taskFolders].some((root) => isPathWithin(root, physicalPath(place, cwd)));
  // A home folder that is the project itself nearly always holds some of the PATH.
  const mayHoldIt = (place: string) => !isAbsolute(place) || holdsProgram(place, [program, ...SHELLS]);
  return (
    CODE_PLACES.flatMap(placesIn).some(isForeign) ||
    placesIn("PATH").some((place) => isForeign(place) && mayHoldIt(place)) ||
    Object.keys(process.env).some((name) => name.startsWith(`BASH_FUNC_${program}`))
  );
}

/** What the agent's own tools may not read, no command reads unasked. */
function readsDenied(call: ToolCall, words: string[], { rules, cwd }: Surroundings): boolean {
  if (words.some((word) => WILDCARD.test(word))) return rules.some(({ action }) => action === "deny");
  const given = words.map((word) => word.replace(/(['"])(.*)\1$/, "$2"));
  const named = given.filter((word) => !word.startsWith("-"));
  // An option may end in a file's name: -fnames, --file=names.
  const inOptions = given
    .filter((word) => word.startsWith("-"))
    .flatMap((word) => [...word].map((_, at) => word.slice(at)));
  const searched = MAY_ENTER_FOLDERS.test(call.command ?? "") ? [".", ...named] : [];
  const reading = {
    ...call,
    name: "read",
    actsAs: ["ls", "grep", "find", "glob"],
    command: undefined,
    commandTexts: [],
  };
  return denialOf({ ...reading, paths: [...named, ...inOptions], searched }, rules, cwd) !== undefined;
}

/** The words of a command that stands alone; none when the shell may do more than they show. */
function plainWords(command: string): string[] {
  const [text = "", ...others] = plainCommands(command);
  const isUnclear =
    others.length > 0 ||
    command.length > MAX_LENGTH ||
    ODD_SPACE.test(command) ||
    (sep === "\\" && NETWORK_SHARE.test(command));
  return !isUnclear && WORDS.test(text) ? (text.match(new RegExp(WORD, "gu")) ?? []) : [];
}

export function onlyReads(call: ToolCall, surroundings: Surroundings): boolean {
  const { name, command = "", input } = call;
  const [program, ...words] = plainWords(command);
  const args = recordOf(JSON.parse(input));
  const takesMore = Object.keys(args).some((key) => !HARMLESS_ARGUMENTS.includes(key));
  if (
    name !== "bash" ||
    args.command !== command ||
    takesMore ||
    !program ||
    mayBeReplaced(program, surroundings)
  )
    return false;
  if (READERS.includes(program)) return !readsDenied(call, words, surroundings);
  return (
    surroundings.workspaceTrusted === true &&
    GIT_STATUS.test([program, ...words].join(" ")) &&
    !Object.keys(process.env).some((key) => GIT_REDIRECTIONS.test(key)) &&
    !statusStartsPrograms(surroundings.cwd)
  );
}
