/*
 * Takes each command from the host and decides what becomes of it. dispatch first handles dialog
 * answers and a scripted hang, then waits if the script says so, and then either gives the
 * scripted reply or passes the command to runCommand, which looks it up in COMMANDS. That table is
 * put together once, when the module loads, and differs between Quon and the other engine.
 */
import { answerDialog } from "../dialogs.js";
import { extensionCommands } from "../extensions.js";
import { isQuon } from "../options.js";
import { oruSkillCommands } from "../packages/oru.js";
import { quonSkillCommands } from "../packages/quon.js";
import { script, waitAsScripted } from "../script.js";
import { state } from "../state.js";
import { listSubagents, subagentMessages } from "../subagents.js";
import { exit, refuse, respond, startChunking } from "../wire.js";
import { conversationCommands, refusePrompt } from "./conversation.js";
import { modelCommands } from "./models.js";
import { sessionCommands } from "./session.js";

function listCommands(command) {
  const help = { name: "help", description: "Help", source: "builtin" };
  const skills = isQuon ? quonSkillCommands() : oruSkillCommands();
  respond(command, { commands: [help, ...extensionCommands(), ...skills, ...(script().commands ?? [])] });
}

const quonCommands = {
  get_available_commands: listCommands,
  negotiate_protocol(command) {
    // The response goes out before chunking is switched on.
    respond(command);
    startChunking();
  },
  set_subagent_subscription: (command) => respond(command),
  get_subagents: (command) =>
    script().start?.noGetSubagents
      ? refuse(command, "Unknown command")
      : respond(command, { subagents: listSubagents() }),
  get_subagent_messages: (command) => respond(command, subagentMessages(command)),
};

const COMMANDS = {
  ...conversationCommands,
  ...sessionCommands,
  ...modelCommands,
  ...(isQuon ? quonCommands : { get_commands: listCommands }),
};

export async function runCommand(command) {
  try {
    // An own-property check, so that a type such as "toString" is refused as unknown instead of
    // finding an inherited method.
    if (Object.hasOwn(COMMANDS, command.type)) await COMMANDS[command.type](command);
    else refuse(command, "Unknown command");
  } catch (error) {
    // A handler that throws still gives the host a reply.
    refuse(command, error.message);
  }
}

const MESSAGES = new Set(["prompt", "steer", "follow_up"]);
/** The wait of the latest message that was made to wait. */
let waiting;

/** The wait before a command, if any. A message doesn't overtake an earlier one. */
function waitBefore({ type }, reply) {
  if (!MESSAGES.has(type)) return reply && waitAsScripted(reply);
  // Returns nothing when there is no reason to wait, so that dispatch goes on at once without
  // giving up its turn.
  if (!reply && !waiting) return undefined;
  // If a prompt is held for 100 ms and a steer without a delay follows, the steer waits for the
  // prompt's promise too and keeps its place.
  const wait = Promise.all([waiting, reply && waitAsScripted(reply)]).then(() => {
    // Cleared only by the latest message; an earlier one that finishes must not remove the wait of
    // those behind it.
    if (waiting === wait) waiting = undefined;
  });
  waiting = wait;
  return wait;
}

/** Runs a command, unless the script has it ignored, delayed or answered otherwise. */
export async function dispatch(command) {
  // Comes before the check for a hang, so a dialog answer neither gets lost nor uses up the flag.
  if (command.type === "extension_ui_response") return answerDialog(command);
  if (state.ignoreNextCommand) {
    state.ignoreNextCommand = false;
    return;
  }
  const reply = script().replies?.[command.type];
  const wait = waitBefore(command, reply);
  if (wait) await wait;
  // An exit takes precedence over a scripted error, and an error over data. Messages are refused
  // through refusePrompt, which adds the prompt_result that Quon sends.
  if (reply?.exit !== undefined) await exit(reply.exit);
  else if (reply?.error !== undefined && MESSAGES.has(command.type))
    refusePrompt(command, { refuse: reply.error });
  else if (reply?.error !== undefined) refuse(command, reply.error);
  else if (reply?.data !== undefined) respond(command, reply.data);
  else await runCommand(command);
}
