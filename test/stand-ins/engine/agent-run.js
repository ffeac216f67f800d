/*
 * Plays the scripted answer to a prompt and sends the frames a real run would give. AgentRun.play
 * loops over the prompt and whatever is queued meanwhile; each message gets its steps from the
 * script, and these add text, thinking or tool calls to the transcript or have side effects
 * through playAside. The queues and the current run live in the shared state, where the command
 * handlers fill and read them. One abort signal goes through the waits, so stopping a run surfaces
 * as a thrown error that play turns into an aborted turn.
 */
import { setTimeout as sleep } from "node:timers/promises";
import { ask } from "./dialogs.js";
import { extensions } from "./extensions.js";
import { isQuon } from "./options.js";
import { released, stepsFor } from "./script.js";
import { state } from "./state.js";
import { startSubagents } from "./subagents.js";
import { fillIn, fillInArgs } from "./tool-answers.js";
import { executeTool } from "./tools.js";
import { Transcript } from "./transcript.js";
import { exit, send, writeLine } from "./wire.js";

export function sendQueues() {
  const texts = (queue) => queue.map(({ message }) => message);
  send({ type: "queue_update", steering: texts(state.steering), followUp: texts(state.followUp) });
}

/** Plays a step that needs no assistant message; resolves to the answer when it is a dialog. */
export async function playAside(step, signal) {
  // A dialog ends the step here, so other keys beside it have no effect.
  if (step.dialog) return ask(step.dialog);
  if (step.emit) send(step.emit);
  if (step.subagents) startSubagents(step.subagents);
  // Tested with `in`, as is `exit` below, because an empty line and exit code 0 are falsy but
  // meant.
  if ("raw" in step) writeLine(step.raw);
  if (step.sleep) await sleep(step.sleep, undefined, { signal });
  if (step.hold) await released(step.hold, signal);
  // Makes dispatch drop the next command without a reply.
  if (step.hang) state.ignoreNextCommand = true;
  if ("exit" in step) {
    process.stderr.write(step.stderr ?? "");
    await exit(step.exit);
  }
}

/** Unique within the session, also across restarts. */
function nextCallNumber() {
  // Counts the tool calls in the session's entries instead of keeping a counter: with two of them
  // there, the next is number 3.
  const blocks = state.session.entries.flatMap(({ message }) => message?.content ?? []);
  return blocks.filter(({ type }) => type === "toolCall").length + 1;
}

/** What extensions tell the model beside a message. */
async function contextOf(message) {
  const answers = await Promise.all(extensions.promptHooks.map((hook) => hook({ message })));
  return answers.flatMap((answer) => answer?.context ?? []).join("\n");
}

/** Everything from `agent_start` to `agent_end`: a prompt, and the messages queued while it is answered. */
export class AgentRun {
  #transcript = new Transcript();
  #controller = new AbortController();
  #signal = this.#controller.signal;
  #placeholders = { message: "", answer: "", context: "" };
  /** What the latest tool call answered. */
  #toolAnswer = "";

  abort() {
    this.#controller.abort();
  }

  async play(prompt) {
    send({ type: "agent_start" });
    try {
      // The queue is looked at only after an answer is complete, so messages that arrive meanwhile
      // extend this run.
      for (let next = prompt; next; next = this.#takeQueued()) await this.#answer(next);
    } catch (error) {
      // Only an abort is expected here. Other errors go on to the caller, and the run then sends
      // no agent_end.
      if (!this.#signal.aborted) throw error;
      this.#endTurn("aborted", "Request was aborted");
    }
    // Adding the lengths empties both queues, where `||` would skip the second. After an abort
    // this drops what was waiting, and the host hears of it only if there was something.
    if (state.steering.splice(0).length + state.followUp.splice(0).length > 0) sendQueues();
    // Cleared before agent_end, so a host that reacts to that frame with a prompt gets a new run.
    state.run = undefined;
    send({ type: "agent_end", messages: this.#transcript.messages });
    if (isQuon) send({ type: "prompt_result", status: "ok" });
  }

  #takeQueued() {
    const next = state.steering.shift() ?? state.followUp.shift();
    if (next) sendQueues();
    return next;
  }

  async #answer(prompt) {
    this.#transcript.addUser(prompt);
    this.#placeholders.message = prompt.message;
    this.#placeholders.context = await contextOf(prompt.message);
    // Copied, because shift would otherwise empty the array that stepsFor returned.
    let steps = [...stepsFor(prompt.message)];
    for (let step = steps.shift(); step; step = steps.shift()) {
      // Ends this answer only; play still goes on to the queued messages.
      if ("fail" in step) return this.#endTurn("error", step.fail);
      if (step.tool) {
        const denied = await this.#useTools([step.tool].flat());
        // A steering message cuts in after the tool calls. The remaining steps are dropped, and no
        // turn needs ending, as #useTools has just done that.
        if (state.steering.length > 0) return;
        if (denied && step.ifDenied) steps = [...step.ifDenied];
      } else await this.#playStep(step);
      // Catches an abort that came during a step without a wait of its own.
      this.#signal.throwIfAborted();
    }
    // After a last tool call, or steps that said nothing, there is no open answer, so a short one
    // is made for the turn to end with.
    if (!this.#transcript.draft) await this.#playStep({ say: "Done." });
    this.#endTurn("stop");
  }

  async #playStep(step) {
    const text = step.say ?? step.think;
    if (text === undefined) {
      // A step that returns nothing leaves the latest dialog answer in place for {{answer}}.
      this.#placeholders.answer = (await playAside(step, this.#signal)) ?? this.#placeholders.answer;
      return;
    }
    // The replacement is a function, so a "$&" in the user's message is put in as it stands.
    const filled = fillIn(text, this.#toolAnswer).replace(
      /\{\{(message|answer|context)\}\}/g,
      (_, name) => this.#placeholders[name],
    );
    const type = "say" in step ? "text" : "thinking";
    await this.#transcript.stream(type, filled.repeat(step.repeat ?? 1), step, this.#signal);
  }

  /** One turn that ends in tool calls; resolves to whether any of them was denied. */
  async #useTools(tools) {
    const first = nextCallNumber();
    // Arguments are filled in before any call of the batch runs, so they see the answer of the
    // batch before. With two earlier calls, three tools get call-3, call-4 and call-5 unless the
    // script names ids.
    const calls = tools.map((tool, index) => ({
      tool: { ...tool, args: fillInArgs(tool.args, this.#toolAnswer) },
      id: tool.id ?? `call-${first + index}`,
    }));
    for (const { tool, id } of calls) this.#transcript.addToolCall(id, tool);
    // The message with the calls is closed before the first tool starts; the tools then run one
    // after another, and the text of the last is kept for later steps.
    const message = this.#transcript.finishAnswer("toolUse");
    const toolResults = [];
    let anyDenied = false;
    for (const { tool, id } of calls) {
      const { denied, ...result } = await executeTool(tool, id, this.#signal);
      toolResults.push(
        this.#transcript.add({ role: "toolResult", toolCallId: id, toolName: tool.name, ...result }),
      );
      anyDenied ||= denied;
      this.#toolAnswer = result.content[0]?.text ?? "";
    }
    send({ type: "turn_end", message, toolResults });
    return anyDenied;
  }

  #endTurn(stopReason, errorMessage) {
    send({
      type: "turn_end",
      message: this.#transcript.finishAnswer(stopReason, errorMessage),
      toolResults: [],
    });
  }
}
