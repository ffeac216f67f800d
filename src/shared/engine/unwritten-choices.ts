import type { SessionState } from "./rpc";
import type { OruStartOptions } from "./start-options";

/** The model and thinking level of an empty conversation, which no session file keeps for the next engine. */
export const unwrittenChoices = ({ model, thinkingLevel }: SessionState): OruStartOptions => ({
  ...(model && { provider: model.provider, model: model.id }),
  ...(thinkingLevel && { args: ["--thinking", thinkingLevel] }),
});
