import { readFileSync } from "node:fs";
import { join } from "node:path";
import english from "@shared/i18n/locales/en/permissions.json";
import { AGENT_LABEL, PERMISSION_ENV } from "@shared/permissions/permission-gate";
import { recordOf, stringOf } from "@shared/util/loose";
import type { ToolCall } from "../engine-api";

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

/** The question before a tool call, in the interface language, or in English when its texts can't be had. */
export function approvalPrompt(call: ToolCall, env: NodeJS.ProcessEnv): { title: string; message: string } {
  const { name: tool, command } = call;
  const path = call.paths.join(", ");
  const translated = readTranslatedTexts(env);
  const values: Record<string, string | undefined> = {
    tool,
    command,
    path,
    agent: env[PERMISSION_ENV.agentLabel] ?? AGENT_LABEL,
  };
  const text = (key: keyof typeof english.prompt) =>
    (stringOf(translated[key]) || english.prompt[key]).replace(
      /\{\{(\w+)\}\}/g,
      (_, name) => values[name] ?? "",
    );

  const paragraphs = [text("body"), path && text("target"), command && text("command")];
  return { title: text("title"), message: paragraphs.filter(Boolean).join("\n\n") };
}
