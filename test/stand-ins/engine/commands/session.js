/*
 * Answers commands about the session: its state, messages, name, forks, export and compaction. The
 * handlers read the session held in the shared state, and fork replaces it with a new one.
 * messages is the common source for listing, counting and exporting, so the three agree on which
 * answers are left out.
 */
import { writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { isQuon, options } from "../options.js";
import { script, waitAsScripted } from "../script.js";
import { createSession, state } from "../state.js";
import { availableTools } from "../tools.js";
import { refuse, respond, send } from "../wire.js";

function textOf({ content }) {
  if (typeof content === "string") return content;
  // Blocks without text, such as tool calls, add nothing.
  return content.map(({ text = "" }) => text).join("");
}

function messages() {
  const all = state.session.messageEntries().map(({ message }) => message);
  // A Quon engine that reloads a session forgets the answers the user stopped.
  return isQuon && options.session ? all.filter(({ stopReason }) => stopReason !== "aborted") : all;
}

function fork(command) {
  const branch = state.session.branch();
  // The cut lies before the given entry: forking a, b, c at c keeps a and b and returns the text
  // of c, ready to be edited and sent again. Without an entryId the whole branch is copied and the
  // text is empty, which is how clone works.
  const cut = command.entryId ? branch.findIndex(({ id }) => id === command.entryId) : branch.length;
  // Refused before the session is replaced, so a wrong id leaves the current one in place.
  if (cut === -1) return refuse(command, `Unknown entry: ${command.entryId}`);
  state.session = createSession({ parentSession: state.session.file, entries: branch.slice(0, cut) });
  respond(command, { text: branch[cut]?.message ? textOf(branch[cut].message) : "", cancelled: false });
}

function forkMessages(command) {
  // Only the user's own messages are offered as points to fork at.
  const prompts = state.session.messageEntries().filter(({ message }) => message.role === "user");
  respond(command, { messages: prompts.map(({ id, message }) => ({ entryId: id, text: textOf(message) })) });
}

export const sessionCommands = {
  get_state: (command) =>
    respond(command, {
      sessionFile: state.session.file,
      sessionId: state.session.id,
      sessionName: state.session.name,
      model: state.model,
      thinkingLevel: state.thinkingLevel,
      isStreaming: state.run !== undefined,
      isCompacting: false,
      messageCount: messages().length,
      dumpTools: availableTools().map((name) => ({ name })),
    }),
  get_messages: (command) => respond(command, { messages: messages() }),
  // Fixed figures that agree with each other: 1200 of 200,000 tokens is 0.6 percent.
  get_session_stats: (command) =>
    respond(command, { cost: 0.0123, contextUsage: { tokens: 1200, contextWindow: 200_000, percent: 0.6 } }),
  set_session_name(command) {
    const { name } = command;
    state.session.rename(name);
    // The engines tell of a new name in different frames, one with `title` and the other with
    // `name`. It goes out before the response.
    const change = isQuon
      ? { type: "session_info_update", title: name }
      : { type: "session_info_changed", name };
    send({ ...change, sessionId: state.session.id });
    respond(command);
  },
  export_html(command) {
    const path = resolve(command.outputPath ?? `session-${state.session.id}.html`);
    // "&" and "<" become numeric references, "<" for instance "&#60;", so text that looks like
    // markup shows as text.
    const paragraph = (message) =>
      `<p>${textOf(message).replace(/[&<]/g, (sign) => `&#${sign.charCodeAt(0)};`)}</p>`;
    writeFileSync(path, `<!doctype html><meta charset="utf-8">\n${messages().map(paragraph).join("\n")}\n`);
    respond(command, { path });
  },
  // Sends the frames of a compaction around the scripted wait, and the response last. The
  // session's entries stay as they are.
  async compact(command) {
    send({ type: "compaction_start", reason: "manual" });
    await waitAsScripted(script().compact ?? {});
    send({
      type: "compaction_end",
      aborted: false,
      result: { summary: "The conversation so far, in short." },
    });
    respond(command);
  },
  ...(isQuon ? { branch: fork } : { fork, clone: fork, get_fork_messages: forkMessages }),
};
