/*
 * Handles the commands that talk to the agent: prompts, steering, follow-ups, aborts and shell
 * commands. A prompt goes, in this order, to an extension's command, a scripted refusal, local
 * steps or an AgentRun; while state.run is set, further messages are queued for that run instead.
 * Texts that a template stands for are written out just before they are queued or played.
 */
import { AgentRun, playAside, sendQueues } from "../agent-run.js";
import { extensions } from "../extensions.js";
import { isQuon } from "../options.js";
import { released, script, stepsFor, waitAsScripted } from "../script.js";
import { state } from "../state.js";
import { refuse, respond, send } from "../wire.js";

/**
 * Plays a refusal in the order the script asks for. Only Quon reports a prompt_result, so only
 * there can a prompt be accepted first and fail afterwards; for the other engine afterAccepting
 * still gives a plain refusal.
 */
export async function refusePrompt(command, { refuse: reason, resultFirst, resultHold, afterAccepting }) {
  const report = () => isQuon && send({ type: "prompt_result", status: "error", error: { message: reason } });
  if (resultFirst) report();
  if (afterAccepting && isQuon) respond(command);
  else refuse(command, reason);
  if (resultHold) await released(resultHold);
  if (!resultFirst) report();
}

/** A prompt that runs no agent. */
async function runLocally(command, work) {
  respond(command, isQuon ? { agentInvoked: false } : undefined);
  await work();
  if (isQuon) send({ type: "prompt_result", status: "ok" });
}

async function playLocalSteps(steps, message) {
  for (const step of steps) {
    // A function as the replacement keeps "$" signs in the message from being read as patterns.
    if (typeof step.local === "string")
      send({ type: "command_output", text: step.local.replace("{{message}}", () => message) });
    else await playAside(step);
  }
}

/** A "/name" that stands for a longer text is written out before anything else sees it. */
function writtenOut(command) {
  // "/fix a b" gives the name "fix" and the arguments "a b". A message without a slash gives no
  // name, finds no template and is returned unchanged.
  const [, name, args] = /^\/(\S+)\s*(.*)/s.exec(command.message) ?? [];
  const template = script().templates?.[name];
  return template ? { ...command, message: template.replace("{{args}}", () => args) } : command;
}

function enqueue(command, queue) {
  queue.push(writtenOut(command));
  respond(command);
  sendQueues();
}

function prompt(command) {
  const [, name, args] = /^\/(\S+)\s*(.*)/s.exec(command.message) ?? [];
  const extensionCommand = extensions.commands.get(name);
  if (extensionCommand) return runLocally(command, () => extensionCommand(args));

  // Steps are matched on the message as typed, while the run below gets the written-out text.
  const steps = stepsFor(command.message);
  const refusal = steps.find((step) => "refuse" in step);
  if (refusal) return refusePrompt(command, refusal);
  if (steps.some((step) => "local" in step))
    return runLocally(command, () => playLocalSteps(steps, command.message));

  if (state.run) {
    // A busy engine takes a prompt only if the command says how to queue it.
    if (!command.streamingBehavior) return refuse(command, "Agent is already processing a prompt");
    return enqueue(command, command.streamingBehavior === "steer" ? state.steering : state.followUp);
  }
  // Before the response: the host asks for the state right after it.
  state.run = new AgentRun();
  // An `unanswered` step leaves out the response, but the run is played all the same.
  if (!steps.some((step) => "unanswered" in step)) respond(command);
  return state.run.play(writtenOut(command));
}

let shellCommands = new AbortController();

async function bash(command) {
  // Taken at the start, since abort_bash puts a new controller in place while this command waits.
  const { signal } = shellCommands;
  const { output = `Ran: ${command.command}\n`, exitCode = 0, ...timing } = script().bash ?? {};
  // An abort makes the wait reject; swallowing that lets the command still respond, as cancelled
  // and without output.
  await waitAsScripted(timing, signal).catch(() => {});
  respond(command, { output: signal.aborted ? "" : output, exitCode, cancelled: signal.aborted });
}

export const conversationCommands = {
  prompt,
  steer: (command) => (state.run ? enqueue(command, state.steering) : prompt(command)),
  follow_up: (command) => (state.run ? enqueue(command, state.followUp) : prompt(command)),
  abort(command) {
    respond(command);
    state.run?.abort();
  },
  bash,
  abort_bash(command) {
    shellCommands.abort();
    // An aborted controller stays aborted, so later shell commands need a new one.
    shellCommands = new AbortController();
    respond(command);
  },
};
