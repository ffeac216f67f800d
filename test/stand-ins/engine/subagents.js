// Subagents that work beside the conversation. Quon reports them itself; for Oru its subagent extension does.
import { randomUUID } from "node:crypto";
import { setTimeout as sleep } from "node:timers/promises";
import { extensions } from "./extensions.js";
import { isQuon } from "./options.js";
import { waitAsScripted } from "./script.js";
import { now } from "./state.js";
import { send } from "./wire.js";

const TOKENS_PER_MESSAGE = 700;

/**
 * Entries stay here after a subagent has ended, so finished ones can still be listed and
 * inspected. The size also numbers the next one, which relies on nothing being removed.
 */
const subagents = new Map();

const message = (role, content, more) => ({ role, content: [content], timestamp: now(), ...more });
const answer = (block) => message("assistant", block, { provider: "stub", model: "stub-small" });
const textBlock = (text) => ({ type: "text", text });

/**
 * Every figure is derived from the messages at the moment of the report. A task followed by one
 * tool item makes three messages, thus a toolCount of 1 and 2100 tokens.
 */
function progressOf({ id, status, currentTool, messages, startedAt }) {
  const toolCount = messages.filter(({ role }) => role === "toolResult").length;
  const tokens = messages.length * TOKENS_PER_MESSAGE;
  return { id, status, currentTool, toolCount, tokens, durationMs: Date.now() - startedAt };
}

function setWidget(widgetKey, prefix, record) {
  const widgetLines = [prefix + JSON.stringify(record)];
  send({ type: "extension_ui_request", id: randomUUID(), method: "setWidget", widgetKey, widgetLines });
}

function reportLifecycle({ id, agent, task }, status) {
  send({ type: "subagent_lifecycle", payload: { id, agent, description: task, status } });
}

/**
 * Quon gets a progress event while the subagent runs and a lifecycle event for its final status.
 * Otherwise the whole snapshot goes out each time, as one run whose single child step carries the
 * progress.
 */
function report(subagent) {
  const { id, agent, task, status, startedAt } = subagent;
  const progress = progressOf(subagent);
  if (isQuon && status === "running")
    return send({ type: "subagent_progress", payload: { agent, task, progress } });
  if (isQuon) return reportLifecycle(subagent, status);
  const step = { kind: "subagent", id: "step", label: task, state: status, activity: progress };
  setWidget("subagent-async", "ORU_SUBAGENT_ASYNC_JSON:", {
    kind: "oru-subagents.async-status-snapshot",
    runs: [{ id, label: agent, state: status, children: [{ ...step, startedAt, updatedAt: Date.now() }] }],
  });
}

/**
 * Reads the first block alone, which is enough because messages here are built with exactly one. A
 * tool call shows its argument values without their keys, so { path: "a.txt", limit: 5 } becomes
 * "a.txt 5".
 */
function inspectLine({ role, content: [block], toolName, isError }) {
  if (block.type === "toolCall") {
    return { role, kind: "toolCall", name: block.name, text: Object.values(block.arguments).join(" ") };
  }
  return { role, kind: toolName ? "toolResult" : "text", name: toolName, text: block.text, isError };
}

/**
 * Expects "REQUEST_ID SUBAGENT_ID". An unknown id leaves status undefined, and that selects the
 * not_found reply.
 */
function inspect(args) {
  const [requestId, asyncId] = args.split(" ");
  const { status, messages } = subagents.get(asyncId) ?? {};
  const finalOutput = status === "completed" ? messages.at(-1).content[0].text : undefined;
  // When the final output is reported separately, the last message is left out here so that its
  // text does not appear twice.
  const lines = messages?.slice(0, finalOutput ? -1 : undefined).map(inspectLine);
  setWidget("subagent-inspect", "ORU_SUBAGENT_INSPECT_JSON:", {
    kind: "oru-subagents.inspect-reply",
    requestId,
    ...(status ? { status, finalOutput, messages: lines } : { error: { code: "not_found" } }),
  });
}

/**
 * A plain string is one assistant text. An object is a tool call and its result, tied together by
 * the same id.
 */
function messagesOf(item) {
  if (typeof item === "string") return [answer(textBlock(item))];
  const { name, args = {}, result = "Done.", isError = false } = item;
  const id = randomUUID();
  return [
    answer({ type: "toolCall", id, name, arguments: args }),
    message("toolResult", textBlock(result), { toolCallId: id, toolName: name, isError }),
  ];
}

/**
 * Everything up to the first await runs synchronously, so subagents started in one loop take their
 * numbers in script order: subagent-1, subagent-2.
 */
async function play({ agent, task, work = [], everyMs = 10, fails, ...waiting }) {
  const id = `subagent-${subagents.size + 1}`;
  const messages = [message("user", textBlock(task))];
  const subagent = { id, agent, task, status: "running", messages, startedAt: Date.now() };
  subagents.set(id, subagent);
  if (isQuon) reportLifecycle(subagent, "started");
  report(subagent);
  for (const item of work) {
    await sleep(everyMs);
    messages.push(...messagesOf(item));
    // A text item has no name, so this also clears the tool of the item before it.
    report(Object.assign(subagent, { currentTool: item.name }));
  }
  await waitAsScripted(waiting);
  report(Object.assign(subagent, { status: fails ? "failed" : "completed" }));
}

export function startSubagents(scripted) {
  if (!isQuon) extensions.commands.set("subagents-inspect-rpc", inspect);
  for (const subagent of scripted) void play(subagent);
}

export function listSubagents() {
  return [...subagents.values()].map((subagent) => {
    const { id, agent, task, status } = subagent;
    return { id, agent, task, status, progress: progressOf(subagent) };
  });
}

/** The cursor means nothing to the host, so it counts messages here. */
export function subagentMessages({ subagentId, fromByte }) {
  // With five messages and a cursor of 2 this returns three and moves the cursor to 5. An unknown
  // subagent yields none and leaves the cursor where it was.
  const messages = subagents.get(subagentId)?.messages.slice(fromByte) ?? [];
  return { messages, nextByte: fromByte + messages.length, reset: false };
}
