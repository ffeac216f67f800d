import { fileURLToPath } from "node:url";
import { isObject, isString } from "@shared/util/guards";
import { recordOf, stringOf } from "@shared/util/loose";

// What engines call their tools, and what a call's arguments say it will touch.

export interface ToolCall {
  name: string;
  /** Of the last two nothing is known: "external" is a tool of an MCP server, "other" one of the engine or an extension. */
  effect: "edit" | "command" | "read" | "external" | "other";
  /** The built-in tools whose work it does, so that their denials hold for it too. */
  actsAs: string[];
  command?: string;
  /** The files it names. Engines differ in the argument they read, so a call may offer several. */
  paths: string[];
  /** What a search goes through: folders, or paths with wildcards. */
  searched: string[];
  /** All its arguments, as JSON. */
  input: string;
}

const EDIT_TOOLS = ["edit", "write"];
const COMMAND_TOOL = "bash";
const READ_TOOLS = ["read", "ls", "grep", "find", "glob"];

const PATH_ARGUMENT = /(^|_)(path|file|file_?name|filepath|dir|directory|directories|folder)s?$/;
/** These name a file only when their value looks like one. */
const PLACE_ARGUMENT = /^(target|source|src|destination|dest|dst|from|to|output)s?$/;
const LOOKS_LIKE_PATH = /^(?![a-z][\w+.-]+:|[^/\\]*@)\S*[./\\]/i;
const PATCH_ARGUMENT = /(^|_)(patch|diff|input)(_text)?$/;
const PATCH_HEADERS =
  /^(?:\*\*\* (?:\w+ File|Move to):|(?:rename|copy) (?:from|to)|---(?= .*\r?\n\+\+\+ )|\+\+\+) "?(?:[ab]\/)?([^\t\r\n"]+)/gm;

const snakeCase = (key: string) => key.replace(/([a-z])([A-Z])|-/g, "$1_$2").toLowerCase();

function pathOfFileUrl(url: string): string[] {
  try {
    return [fileURLToPath(url)];
  } catch {
    return [];
  }
}

function pathsIn(value: unknown, key = ""): string[] {
  if (Array.isArray(value)) return value.flatMap((item) => pathsIn(item, key));
  if (isObject(value)) return Object.entries(value).flatMap(([name, item]) => pathsIn(item, snakeCase(name)));
  if (!isString(value) || value === "") return [];
  if (PATCH_ARGUMENT.test(key)) {
    const named = Array.from(value.matchAll(PATCH_HEADERS), ([, path = ""]) => path);
    return named.filter((path) => path !== "/dev/null");
  }
  const isPath = PATH_ARGUMENT.test(key);
  if (value.startsWith("file://") && (isPath || /(^|_)ur[il]s?$/.test(key))) return pathOfFileUrl(value);
  return isPath || (PLACE_ARGUMENT.test(key) && LOOKS_LIKE_PATH.test(value)) ? [value] : [];
}

function searchedBy(name: string, args: Record<string, unknown>, paths: string[]): string[] {
  const folders = pathsIn([args.path, args.paths], "path").length > 0 ? paths : [".", ...paths];
  const narrowedTo = (glob: unknown) =>
    isString(glob) ? folders.map((folder) => (/^[/~]/.test(glob) ? glob : `${folder}/${glob}`)) : folders;
  // Not every engine's grep knows `glob`, so the whole folder counts too.
  if (name === "grep") return [...folders, ...narrowedTo(args.glob)];
  return name === "find" || name === "glob" ? narrowedTo(args.pattern) : [];
}

function kindOf(name: string, paths: string[], command?: string): Pick<ToolCall, "effect" | "actsAs"> {
  if (READ_TOOLS.includes(name)) return { effect: "read", actsAs: name === "grep" ? ["read"] : [] };
  if (EDIT_TOOLS.includes(name)) return { effect: "edit", actsAs: [] };
  if (name === COMMAND_TOOL) return { effect: "command", actsAs: [] };
  const edits = paths.length > 0 ? EDIT_TOOLS : [];
  // Naming a folder to work in doesn't make a command any less one.
  if (command !== undefined) return { effect: "command", actsAs: [COMMAND_TOOL, ...edits] };
  if (edits.length > 0) return { effect: "edit", actsAs: edits };
  return { effect: name.startsWith("mcp__") ? "external" : "other", actsAs: [] };
}

export const mayEdit = ({ effect, actsAs }: ToolCall) => effect === "edit" || actsAs.includes("edit");

export function toToolCall(name: string, args: unknown): ToolCall {
  const command = stringOf(recordOf(args).command);
  // A bare text is how some tools take a patch.
  const paths = [...new Set(pathsIn(args, "input"))];
  return {
    name,
    ...kindOf(name, paths, command),
    command,
    paths,
    searched: searchedBy(name, recordOf(args), paths),
    input: JSON.stringify(args ?? {}),
  };
}
