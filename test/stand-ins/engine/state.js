/*
 * Holds what the running engine shares: its session, model, thinking level and queues.
 * `openSession` has to come before `setModel` and `setThinkingLevel`, since both also append their
 * change to `state.session`, from which a later start can restore it.
 */
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { options } from "./options.js";
import { Session } from "./session.js";
import { newestSessionFile, projectDirectory } from "./session-store.js";

export const MODELS = [
  {
    provider: "stub",
    id: "stub-large",
    name: "Stub Large",
    thinking: { efforts: ["low", "medium", "high"] },
  },
  { provider: "stub", id: "stub-small", name: "Stub Small", thinking: { efforts: ["low", "medium"] } },
  {
    provider: "stub-labs",
    id: "stub-deep",
    name: "Stub Deep",
    thinking: { efforts: ["low", "medium", "high"] },
  },
];

export const state = {
  session: undefined,
  model: MODELS[0],
  thinkingLevel: "medium",
  /** Aborts the agent run under way; there is none while idle. */
  run: undefined,
  steering: [],
  followUp: [],
  ignoreNextCommand: false,
};

let lastTime = 0;

/** Never the same twice: the host tells messages apart by their time. */
export function now() {
  // Three calls while the clock shows 1000 give 1000, 1001 and 1002; a clock set back can't repeat
  // a time either.
  lastTime = Math.max(Date.now(), lastTime + 1);
  return lastTime;
}

export function setModel(model) {
  state.model = model;
  state.session.append("model_change", { provider: model.provider, modelId: model.id });
}

export function setThinkingLevel(thinkingLevel) {
  state.thinkingLevel = thinkingLevel;
  state.session.append("thinking_level_change", { thinkingLevel });
}

const directory = () => projectDirectory(options.kind, process.cwd());

export function createSession(details) {
  // Without a directory, and with no file in `details`, the session stays in memory.
  const place = options.noSession ? {} : { directory: directory() };
  return Session.create({ kind: options.kind, cwd: process.cwd(), ...place, ...details });
}

function sessionForOptions() {
  // `--no-session` outranks `--fork`, `--session` and `--continue`.
  if (options.noSession) return createSession();
  if (options.fork) {
    // The entries are copied into a new session, so the forked file isn't changed.
    return createSession({
      parentSession: options.fork,
      entries: Session.open(options.kind, options.fork).entries,
    });
  }
  const named = options.session && resolve(options.session);
  const file = named ?? (options.continue ? newestSessionFile(directory()) : undefined);
  // A named file that doesn't exist yet is created at that path. When `file` is undefined,
  // `Session.create` falls back to the project's directory.
  return file && existsSync(file) ? Session.open(options.kind, file) : createSession({ file });
}

/** Opens the session the arguments ask for. Its last model and thinking level hold unless they name others. */
export function openSession() {
  state.session = sessionForOptions();
  // Spreading an absent entry adds nothing, so either part may be missing from the session.
  const saved = { ...state.session.latest("model_change"), ...state.session.latest("thinking_level_change") };
  const id = options.model ?? saved.modelId ?? state.model.id;
  // An unknown id is accepted and borrows the other details of the first model.
  const known = MODELS.find((model) => model.id === id) ?? { ...MODELS[0], id, name: id };
  // The saved provider counts only for the saved model. If `stub-large` was saved and the
  // arguments name `stub-deep`, the provider is `stub-labs`.
  state.model = { ...known, provider: options.provider ?? (id === saved.modelId ? saved : known).provider };
  state.thinkingLevel = options.thinking ?? saved.thinkingLevel ?? state.thinkingLevel;
  // Only a session without entries gets its starting model and level recorded; for others, the
  // arguments' choices apply to this run without being written.
  if (state.session.entries.length > 0) return;
  setModel(state.model);
  setThinkingLevel(state.thinkingLevel);
}
