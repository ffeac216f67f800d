import { relative, sep } from "node:path";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import type { ToolCall } from "../engine-api";
import { destinations, foldName, namesOf } from "./paths";
import { plainCommands, possibleCommands } from "./shell-text";
import { matchesPattern } from "./wildcards";

const ANY_INPUT = "*";

const anyMatches = (patterns: string[], inputs: string[]) =>
  patterns.some((pattern) => inputs.some((input) => matchesPattern(pattern, input)));

/** A pattern may name a file from the root or from the working folder. */
const spellings = (path: string, cwd: string) =>
  [path, relative(cwd, path)].map((text) => text.replaceAll(sep, "/"));

function patternsFor(action: PermissionRule["action"], rules: PermissionRule[], call: ToolCall): string[] {
  return rules
    .filter((rule) => rule.action === action && matchesPattern(rule.tool, call.name))
    .map(({ match }) => match || ANY_INPUT);
}

/** Broad: any part of a compound command is enough, and any name of the file, in any case. */
export function isDenied(call: ToolCall, rules: PermissionRule[], cwd: string): boolean {
  const patterns = patternsFor("deny", rules, call);
  const names = call.paths.flatMap((path) => [
    path,
    ...namesOf(path, cwd).flatMap((name) => spellings(name, cwd)),
  ]);
  return (
    patterns.includes(ANY_INPUT) ||
    anyMatches(patterns, call.command === undefined ? [] : possibleCommands(call.command)) ||
    anyMatches(patterns.map(foldName), names.map(foldName))
  );
}

/** Narrow: "npm test*" doesn't allow "npm test; rm -r ~", nor "src/*" a way out of src. */
export function isAllowed(call: ToolCall, rules: PermissionRule[], cwd: string): boolean {
  const patterns = patternsFor("allow", rules, call);
  if (patterns.includes(ANY_INPUT)) return true;
  if (call.effect === "command") {
    const { command = "" } = call;
    const parts = plainCommands(command);
    const allowsPart = (part: string) => anyMatches(patterns, [part]);
    return patterns.includes(command.trim()) || (parts.length > 0 && parts.every(allowsPart));
  }
  const places = call.paths.flatMap((path) => destinations(path, cwd));
  const ownNames = (place: string) => spellings(place, cwd).filter((name) => !name.startsWith("../"));
  return places.length > 0 && places.every((place) => anyMatches(patterns, ownNames(place)));
}
