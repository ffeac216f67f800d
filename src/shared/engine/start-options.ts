import { flag, text } from "@shared/ipc/arguments";
import { isString } from "@shared/util/guards";
import { z } from "zod";
import type { AgentEngineKind } from "./engine-kind";

export interface OruStartOptions {
  cwd?: string;
  model?: string;
  provider?: string;
  sessionPath?: string;
  forkSessionPath?: string;
  noSession?: true;
  continueSession?: boolean;
  args?: string[];
  env?: Record<string, string>;
  /** Set by the host only: the engine that owns the session being opened. */
  engine?: AgentEngineKind;
  /** Set by the host only, from the settings. */
  defaultThinkingLevel?: string;
  /** Set by the host only: nobody chose `model` for this start, so it can do without. */
  modelIsDefault?: true;
}

const ARGS_REFUSAL = { error: "args must be a string array" };

const textEntries = (env: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(env).filter((entry): entry is [string, string] => isString(entry[1])));

/** A key that is present but undefined would wipe a default when records are laid over each other. */
export function withoutUndefined(options: OruStartOptions): OruStartOptions {
  return Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined));
}

/** The options the page may set; every other field is dropped. */
export const startOptionsSchema = z
  .object(
    {
      cwd: text("cwd"),
      model: text("model"),
      provider: text("provider"),
      sessionPath: text("sessionPath"),
      forkSessionPath: text("forkSessionPath"),
      noSession: flag("noSession").transform((on) => on || undefined),
      continueSession: flag("continueSession"),
      args: z.array(z.string(ARGS_REFUSAL), ARGS_REFUSAL),
      env: z.record(z.string(), z.unknown(), { error: "env must be an object" }).transform(textEntries),
    },
    { error: "Start options must be an object" },
  )
  .partial()
  .nullish()
  .transform((options) => withoutUndefined(options ?? {}));
