import { type Translate, t } from "@shared/i18n/translate";
import { stripAnsi } from "@shared/util/strip-ansi";
import type { ProcessExit } from "./process/owned-process";

/** How an engine ended by itself. */
export interface EngineExit extends ProcessExit {
  /** The end of what it wrote to standard error. */
  lastWords: string;
  command: string;
}

/** For the chat, the log and whoever still waited for an answer. */
export function describeExit(
  { code, signal, lastWords, command }: EngineExit,
  translate: Translate = t,
): string {
  const detail = stripAnsi(lastWords).trim();
  return [
    translate("errors.oru.processExited"),
    signal ? translate("errors.oru.exitSignal", { signal }) : translate("errors.oru.exitCode", { code }),
    ...(detail ? [translate("errors.oru.exitLastWords", { detail })] : []),
    translate("errors.oru.exitCommand", { command }),
  ].join("\n");
}
