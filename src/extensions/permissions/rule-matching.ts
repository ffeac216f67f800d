import { relative, sep } from "node:path";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import type { ToolCall } from "../engine-api";
import { absolutePath, physicalPath } from "./paths";

const COMMAND_SEPARATORS = /[;&|\n\r]/;
/** Runs or writes something that a look at the command's beginning doesn't show. */
const HIDDEN_EFFECTS = /[`()<>]/;
/** Such as 2>&1, which is neither a separator nor a file. */
const STREAM_JOINS = /\d*>&\d+(?=[\s;&|]|$)/g;

/** "*" stands for any text; the pattern covers the whole input. */
function matchesPattern(pattern: string, input: string): boolean {
  const [first = "", ...rest] = pattern.split("*");
  const last = rest.pop();
  if (last === undefined) return pattern === input;
  if (!input.startsWith(first)) return false;
  let position = first.length;
  for (const part of rest) {
    const found = input.indexOf(part, position);
    if (found === -1) return false;
    position = found + part.length;
  }
  return input.length - position >= last.length && input.endsWith(last);
}

const matchesAnything = ({ match }: PermissionRule) => !match || match === "*";

const anyMatches = (rules: PermissionRule[], inputs: string[]) =>
  rules.some(({ match = "" }) => inputs.some((input) => matchesPattern(match, input)));

const splitCommand = (command: string, separators: RegExp) =>
  command
    .split(separators)
    .map((part) => part.trim())
    .filter(Boolean);

/** A pattern may name a file from the root or from the working folder. */
const spellings = (path: string, cwd: string) =>
  [path, relative(cwd, path)].map((text) => text.replaceAll(sep, "/"));

function rulesFor(
  action: PermissionRule["action"],
  rules: PermissionRule[],
  call: ToolCall,
): PermissionRule[] {
  return rules.filter((rule) => rule.action === action && matchesPattern(rule.tool, call.name));
}

/** Broad: any part of a compound command is enough, and any name of the file. */
export function isDenied(call: ToolCall, allRules: PermissionRule[], cwd: string): boolean {
  const rules = rulesFor("deny", allRules, call);
  const { command, path } = call;
  const inputs = command === undefined ? [] : [command.trim(), ...splitCommand(command, /[;&|\n\r`()]/)];
  if (path !== undefined) {
    const absolute = absolutePath(path, cwd);
    inputs.push(path, ...spellings(absolute, cwd), ...spellings(physicalPath(absolute), cwd));
  }
  return rules.some(matchesAnything) || anyMatches(rules, inputs);
}

function allowsCommand(rules: PermissionRule[], command: string): boolean {
  if (rules.some(({ match }) => match === command.trim())) return true;
  const parts = splitCommand(command.replace(STREAM_JOINS, ""), COMMAND_SEPARATORS);
  return parts.length > 0 && parts.every((part) => !HIDDEN_EFFECTS.test(part) && anyMatches(rules, [part]));
}

/** Narrow: "npm test*" doesn't allow "npm test; rm -r ~", nor "src/*" a way out of src. */
export function isAllowed(call: ToolCall, allRules: PermissionRule[], cwd: string): boolean {
  const rules = rulesFor("allow", allRules, call);
  if (rules.some(matchesAnything)) return true;
  if (call.effect === "command") return allowsCommand(rules, call.command ?? "");
  if (call.path === undefined) return false;
  const names = spellings(physicalPath(absolutePath(call.path, cwd)), cwd);
  return anyMatches(
    rules,
    names.filter((name) => !name.startsWith("../")),
  );
}
