import { relative } from "node:path";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import { type ToolCall, textsIn } from "../tool-call";
import { namesDeniedPath, patternInReach } from "./denied-paths";
import { destinations, expandHome, withSlashes } from "./paths";
import { plainCommands, possibleCommands, possiblePaths } from "./shell-text";
import { matchesPattern } from "./wildcards";

const ANY_INPUT = "*";
const ANY_TOOL = "*";
const WORKING_FOLDER = /^(?:cwd|work)/i;
// Read by the agent, so not translated.
const BLOCKED = "Blocked by a permission rule.";

const anyMatches = (patterns: string[], inputs: string[]) =>
  patterns.some((pattern) => inputs.some((input) => matchesPattern(pattern, input)));

/** A pattern may name a file from the root or from the working folder. */
const spellings = (path: string, cwd: string) => [path, relative(cwd, path)].map(withSlashes);

/** Whoever writes "Bash" means the tool "bash". */
function patternsFor(action: PermissionRule["action"], rules: PermissionRule[], tools: string[]): string[] {
  const names = tools.map((tool) => tool.toLowerCase());
  return rules
    .filter((rule) => rule.action === action && anyMatches([rule.tool.toLowerCase()], names))
    .map(({ match }) => match || ANY_INPUT);
}

function isDeniedCommand(command: string, patterns: string[], rules: PermissionRule[], cwd: string): boolean {
  // A place that is closed to every tool is closed to a command that names it.
  const closed = patternsFor("deny", rules, [ANY_TOOL]).filter((pattern) => pattern.includes("/"));
  return (
    anyMatches(patterns, possibleCommands(command)) ||
    (closed.length > 0 && namesDeniedPath(closed, possiblePaths(command), cwd))
  );
}

/** Why the rules refuse a call. Broad: any part of a compound command is enough, and any name of the file, in any case. */
export function denialOf(call: ToolCall, rules: PermissionRule[], cwd: string): string | undefined {
  const { name, actsAs, command, commandTexts, surroundings, paths, searched } = call;
  const patterns = patternsFor("deny", rules, [name, ...actsAs]);
  const isDenied =
    patterns.includes(ANY_INPUT) ||
    (command !== undefined &&
      [command, ...commandTexts, ...surroundings.flatMap(([, value]) => textsIn(value))].some((text) =>
        isDeniedCommand(text, patterns, rules, cwd),
      )) ||
    namesDeniedPath(patterns, [...paths, ...searched], cwd);
  if (isDenied) return BLOCKED;
  const inReach = patternInReach(patterns, searched, cwd);
  return inReach && `${BLOCKED} This search would cover "${inReach}"; search the other folders one by one.`;
}

/** Narrow: "npm test*" doesn't allow "npm test; rm -r ~", nor "src/*" a way out of src. */
export function isAllowed(call: ToolCall, rules: PermissionRule[], cwd: string): boolean {
  const patterns = patternsFor("allow", rules, [call.name]);
  if (patterns.includes(ANY_INPUT)) return true;
  if (call.effect === "command") {
    const { command = "", commandTexts, surroundings } = call;
    // Another shell or environment can make anything of the same words.
    if (surroundings.some(([name, value]) => !WORKING_FOLDER.test(name) && textsIn(value).length > 0))
      return false;
    const allowsPart = (part: string) => anyMatches(patterns, [part]);
    return [command, ...commandTexts].every((text) => {
      const parts = plainCommands(text);
      return patterns.includes(text.trim()) || (parts.length > 0 && parts.every(allowsPart));
    });
  }
  const places = call.paths.flatMap((path) => destinations(path, cwd));
  const ownNames = (place: string) => spellings(place, cwd).filter((name) => !name.startsWith("../"));
  const fromRoot = patterns.map(expandHome);
  return places.length > 0 && places.every((place) => anyMatches(fromRoot, ownNames(place)));
}
