import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import english from "@shared/i18n/locales/en/permissions.json";
import { AGENT_LABEL, PERMISSION_ENV } from "@shared/permissions/permission-gate";
import { fence } from "@shared/util/fences";
import { isString } from "@shared/util/guards";
import { recordOf, stringOf } from "@shared/util/loose";
import type { ToolCall } from "../tool-call";
import type { Policy } from "./decide";
import { destinations, expandHome } from "./paths";

/** The error quotes the file, which may be a stranger's. */
const MAX_ERROR_LENGTH = 200;

function readTranslatedTexts(env: NodeJS.ProcessEnv): Record<string, unknown> {
  try {
    const file = join(
      env[PERMISSION_ENV.localesDir] ?? "",
      env[PERMISSION_ENV.language] ?? "",
      "translation.json",
    );
    return recordOf(JSON.parse(readFileSync(file, "utf8")).permissions.prompt);
  } catch {
    return {};
  }
}

/** With the place it really leads to, where a link makes that another. */
function describePath(path: string, cwd: string): string {
  const apparent = resolve(cwd, expandHome(path));
  const real = new Set(destinations(path, cwd).filter((place) => place !== apparent));
  return [path, ...real].join(" → ");
}

/** Servers name their tools themselves, and the name stands in our own sentence. */
const plainName = (tool: string) => tool.replace(/[^\p{L}\p{N}_./:-]+/gu, "_");

/** The question before a tool call, in the interface language, or in English when its texts can't be had. */
export function approvalPrompt(
  call: ToolCall,
  { cwd, rulesError }: Policy,
  env: NodeJS.ProcessEnv,
): { title: string; message: string } {
  const path = call.paths.map((named) => `\n${fence(describePath(named, cwd))}`).join("");
  const command = call.command && fence(call.command);
  const described = call.surroundings.map(
    ([name, value]) => `${name}: ${isString(value) ? value : JSON.stringify(value)}`,
  );
  const surroundings = [...new Set(described)].join("\n");
  const error = rulesError && fence(rulesError.slice(0, MAX_ERROR_LENGTH));
  const translated = readTranslatedTexts(env);
  const values: Record<string, string | undefined> = {
    tool: plainName(call.name),
    command,
    path,
    surroundings: surroundings && fence(surroundings),
    error,
    agent: env[PERMISSION_ENV.agentLabel] ?? AGENT_LABEL,
  };
  const text = (key: keyof typeof english.prompt) =>
    (stringOf(translated[key]) || english.prompt[key]).replace(
      /\{\{(\w+)\}\}/g,
      (_, name) => values[name] ?? "",
    );

  const paragraphs = [
    text("body"),
    path && text("target"),
    command && text("command"),
    surroundings && text("surroundings"),
    error && text("rulesBroken"),
  ];
  return { title: text("title"), message: paragraphs.filter(Boolean).join("\n\n") };
}
