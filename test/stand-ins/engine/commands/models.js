/*
 * Lists, sets and cycles the model and thinking level in the shared state, and answers with what
 * was chosen.
 */
import { MODELS, setModel, setThinkingLevel, state } from "../state.js";
import { refuse, respond } from "../wire.js";

/**
 * Wraps around: in a list of three, index 2 leads to 0. An index of -1, for a value not found,
 * leads to the first item.
 */
const after = (list, index) => list[(index + 1) % list.length];

export const modelCommands = {
  get_available_models: (command) => respond(command, { models: MODELS }),
  set_model(command) {
    // Provider and id must both fit; otherwise the model stays as it was.
    const model = MODELS.find(({ provider, id }) => provider === command.provider && id === command.modelId);
    if (!model) return refuse(command, `Model not found: ${command.provider}/${command.modelId}`);
    setModel(model);
    respond(command, model);
  },
  cycle_model(command) {
    const current = MODELS.findIndex(({ id }) => id === state.model.id);
    setModel(after(MODELS, current));
    respond(command, { model: state.model });
  },
  set_thinking_level(command) {
    setThinkingLevel(command.level);
    respond(command);
  },
  cycle_thinking_level(command) {
    const { efforts } = state.model.thinking;
    setThinkingLevel(after(efforts, efforts.indexOf(state.thinkingLevel)));
    respond(command, { level: state.thinkingLevel });
  },
};
