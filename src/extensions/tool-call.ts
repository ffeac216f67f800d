import { fileURLToPath } from "node:url";
import { RUNS_COMMANDS } from "@shared/permissions/command-tools";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { recordOf } from "@shared/util/loose";

// What engines call their tools, and what a call's arguments say it will touch.

export interface ToolCall {
  name: string;
  /** Of the last two nothing is known: "external" is a tool of an MCP server, "other" one of the engine or an extension. */
  effect: "edit" | "command" | "read" | "external" | "other";
  /** The built-in tools whose work it does, so that their denials hold for it too. */
  actsAs: string[];
  /** All that it runs, a line for each command. */
  command?: string;
  /** Each text of it: of a list, nobody knows which are arguments and which are commands themselves. */
  commandTexts: string[];
  /** What its commands run under, by the argument's name: their folders, environments, shells and input. */
  surroundings: [name: string, value: unknown][];
  /** The files it names. Engines differ in the argument they read, so a call may offer several. */
  paths: string[];
  /** What a search goes through: folders, or paths with wildcards. */
  searched: string[];
  /** All its arguments, as JSON. */
  input: string;
  /** There is more JSON text in them than is looked into, so that a denial may be missed. */
  isUnclear: boolean;
}

const EDIT_TOOLS = ["edit", "write"];
const COMMAND_TOOL = "bash";
const READ_TOOLS = ["read", "ls", "grep", "find", "glob"];

const PATH_ARGUMENT = /(^|_)(path|file|file_?name|filepath|dir|directory|directories|folder)s?$/;
/** These name a file only when their value looks like one. */
const PLACE_ARGUMENT = /^(target|source|src|destination|dest|dst|from|to|output)s?$/;
const LOOKS_LIKE_PATH = /^(?![a-z][\w+.-]+:|[^/\\]*@)\S*[./\\]/i;
const COMMAND_ARGUMENT =
  /^(?:(?:\w+_)?(?:command|cmd|script)s?(?:_?line)?|(?:(?:python|javascript|js)_)?code)$/;
/** A command only where its arguments stand beside it. */
const PROGRAM_ARGUMENT = /^(?:program|executable|binary)$/;
const ARGUMENT_LIST = /^(?:args?|argv|arguments|parameters)$/;
/** As a list it may be all of a command. */
const WORD_LIST = /^arg[sv]$/;
const SURROUNDINGS = /^(?:cwd|work_?dir|env|environment|shell|stdin)$/;
const PATCH_ARGUMENT = /(^|_)(patch|diff|input)(_text)?$/;
const PATCH_HEADERS =
  /^(?:\*\*\* (?:\w+ File|Move to):|(?:rename|copy) (?:from|to)|---(?= .*\r?\n\+\+\+ )|\+\+\+) "?(?:[ab]\/)?([^\t\r\n"]+)/gm;

/** Where a file is named, too: what it will hold, or what an edit replaces. */
const FILE_WORDS = /^(?:old|new)_|(?:^|_)(?:content|text)s?$/;
/** It may have been quoted once more. */
const JSON_TEXT = /^["\\\s]*[[{]/;
const MAX_JSON_LENGTH = 1_000_000;
const MAX_JSON_DEPTH = 100;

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

export function textsIn(value: unknown): string[] {
  if (isString(value)) return [value];
  return isObject(value) || Array.isArray(value) ? Object.values(value).flatMap(textsIn) : [];
}

/** The texts of each command, wherever in the arguments it stands. */
function commandsIn(value: unknown): string[][] {
  if (Array.isArray(value)) return value.flatMap(commandsIn);
  if (!isObject(value)) return [];
  const members = Object.entries(value).map(([key, item]) => ({ key: snakeCase(key), item }));
  const textsOf = (names: RegExp) =>
    members.flatMap(({ key, item }) => (names.test(key) ? textsIn(item) : []));
  const named = members.filter(({ key, item }) => COMMAND_ARGUMENT.test(key) && textsIn(item).length > 0);
  const words = textsOf(ARGUMENT_LIST);
  const isUnnamed =
    named.length === 0 &&
    words.length > 0 &&
    members.some(
      ({ key, item }) => PROGRAM_ARGUMENT.test(key) || (WORD_LIST.test(key) && Array.isArray(item)),
    );
  const beginnings = isUnnamed ? [textsOf(PROGRAM_ARGUMENT)] : named.map(({ item }) => textsIn(item));
  return [
    ...beginnings.map((texts) => [...texts, ...words]),
    ...members.filter((member) => !named.includes(member)).flatMap(({ item }) => commandsIn(item)),
  ];
}

function surroundingsIn(value: unknown): ToolCall["surroundings"] {
  if (Array.isArray(value)) return value.flatMap(surroundingsIn);
  if (!isObject(value)) return [];
  return Object.entries(value).flatMap(([key, item]) =>
    SURROUNDINGS.test(snakeCase(key)) ? [[key, item]] : surroundingsIn(item),
  );
}

/** The words of a file or a command may be JSON by themselves, and stay as they are. */
function wordsTest(args: Record<string, unknown>, ofFile: boolean) {
  const runs = Object.keys(args)
    .map(snakeCase)
    .some((key) => COMMAND_ARGUMENT.test(key) || PROGRAM_ARGUMENT.test(key));
  return (key: string, item: unknown) =>
    (COMMAND_ARGUMENT.test(key) && [item].flat().every(isString)) ||
    (ofFile && FILE_WORDS.test(key)) ||
    (Array.isArray(item) &&
      (runs ? ARGUMENT_LIST.test(key) : WORD_LIST.test(key) && !JSON_TEXT.test(String(item[0]))));
}

/** The arguments as given and, if there is JSON text in them, also as a tool reads them that passes calls on. */
function readingsOf(args: unknown): { readings: unknown[]; isUnclear: boolean } {
  let holdsJson = false;
  let isUnclear = false;

  /** Whether a file is named around it holds for all below it, and is found out anew only in what was JSON text. */
  function unfold(value: unknown, depth: number, inFile?: boolean): unknown {
    const text = isString(value) && JSON_TEXT.test(value) ? value : "";
    if (!text && !isObject(value) && !Array.isArray(value)) return value;
    if (depth > MAX_JSON_DEPTH || text.length > MAX_JSON_LENGTH) {
      isUnclear = true;
      return null;
    }
    if (text) {
      const parsed = parseJson(text);
      if (parsed === undefined) return text;
      holdsJson = true;
      return unfold(parsed, depth + 1, inFile || undefined);
    }
    if (Array.isArray(value)) return value.map((item) => unfold(item, depth + 1, inFile));
    const members = recordOf(value);
    const ofFile = inFile ?? pathsIn(members).length > 0;
    const areWords = wordsTest(members, ofFile);
    return Object.fromEntries(
      Object.entries(members).map(([name, item]) => [
        name,
        areWords(snakeCase(name), item) ? item : unfold(item, depth + 1, ofFile),
      ]),
    );
  }

  const unfolded = unfold(args, 0);
  return { readings: holdsJson ? [args, unfolded] : [args], isUnclear };
}

function commandOf(
  name: string,
  readings: unknown[],
): Pick<ToolCall, "command" | "commandTexts" | "surroundings"> {
  const commands = readings.flatMap((args) => {
    const named = commandsIn(args);
    return named.length === 0 && RUNS_COMMANDS.test(name) ? [textsIn(args)] : named;
  });
  if (commands.length === 0) return { commandTexts: [], surroundings: [] };
  const lines = commands.map((texts) => texts.join(" "));
  return {
    // Both readings may hold the same command.
    command: (readings.length > 1 ? [...new Set(lines)] : lines).join("\n"),
    commandTexts: commands.flat(),
    surroundings: surroundingsIn(readings),
  };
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
  const { readings, isUnclear } = readingsOf(args);
  const running = commandOf(name, readings);
  // A bare text is how some tools take a patch.
  const paths = [...new Set(pathsIn(readings, "input"))];
  return {
    name,
    ...kindOf(name, paths, running.command),
    ...running,
    paths,
    searched: searchedBy(name, recordOf(args), paths),
    input: JSON.stringify(readings.at(-1) ?? {}),
    isUnclear,
  };
}
