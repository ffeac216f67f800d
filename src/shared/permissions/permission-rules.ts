import { isObject, isString } from "@shared/util/guards";

export const PERMISSION_RULES_FILE_NAME = "permission-rules.json";

/** The folder of a workspace that holds its rules file. */
export const WORKSPACE_CONFIG_DIR = ".oru-desktop";

export interface PermissionRule {
  action: "allow" | "deny";
  /** "*" stands for any tool. */
  tool: string;
  /** A pattern with "*" as wildcard; empty or absent matches any input. */
  match?: string;
}

export interface PermissionRulesFile {
  version: 1;
  rules: PermissionRule[];
}

export type PermissionRulesScope = "global" | "workspace";

export interface WorkspaceRulesStatus {
  hasWorkspaceRules: boolean;
  workspacePath: string | null;
  acknowledged: boolean;
  trusted: boolean;
  /** Describes the file, whether or not the workspace is trusted. */
  hasAllowRules: boolean;
}

function refuseUnknownKeys(value: object, known: string[], place: string): void {
  const unknown = Object.keys(value).find((key) => !known.includes(key));
  if (unknown !== undefined) throw new Error(`unknown key "${unknown}" in ${place}`);
}

function validateRule(rule: unknown, index: number): PermissionRule {
  const place = `rule ${index + 1}`;
  if (!isObject(rule)) throw new Error(`${place} must be an object`);
  refuseUnknownKeys(rule, ["action", "tool", "match"], place);
  const { action, tool, match } = rule;
  if (action !== "allow" && action !== "deny") throw new Error(`${place}: action must be "allow" or "deny"`);
  if (!isString(tool) || tool === "") throw new Error(`${place}: tool must be a non-empty string`);
  if (match === undefined) return { action, tool };
  if (!isString(match)) throw new Error(`${place}: match must be a string`);
  return { action, tool, match };
}

/** Written by hand, since it also runs inside engines, where every bundled library delays the start. */
export function validatePermissionRulesFile(data: unknown): PermissionRulesFile {
  if (!isObject(data)) throw new Error("permission rules must be a JSON object");
  refuseUnknownKeys(data, ["version", "rules"], "permission rules file");
  if (data.version !== 1) throw new Error("unsupported permission rules version (expected 1)");
  if (!Array.isArray(data.rules)) throw new Error('"rules" must be an array');
  return { version: 1, rules: data.rules.map(validateRule) };
}

/** A repository can link its rules file to a device or a pipe, which would be read for ever. */
export function assertPlainFile(status: { isFile(): boolean }): void {
  if (!status.isFile()) throw new Error("permission rules must be a regular file");
}

/** Some editors begin a file with a byte order mark. */
export function parsePermissionRules(json: string): PermissionRule[] {
  return validatePermissionRulesFile(JSON.parse(json.replace(/^\uFEFF/, ""))).rules;
}
