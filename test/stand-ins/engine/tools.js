/*
 * Plays a scripted tool call and tells the host about it in start, update and end events.
 * `executeTool` first has `objection` decide whether the call may run, by exclusions, extension
 * hooks and a dialog, and then `perform` carries it out. Refusals and ordinary errors become error
 * results, so the run can go on. An abort is thrown to the caller instead, and then no end event
 * is sent.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { ask } from "./dialogs.js";
import { extensions } from "./extensions.js";
import { isQuon, options } from "./options.js";
import { waitAsScripted } from "./script.js";
import { send } from "./wire.js";

const DENIED = "Denied by the user.";
const BUILT_IN = ["read", "bash", "edit", "write", "grep", ...(isQuon ? ["glob"] : ["find", "ls"])];
const ASKED_IN_MODE = { "ask-edits": ["edit", "write", "bash"], "ask-commands": ["bash"] };

const textResult = (text, details = {}) => ({ content: [{ type: "text", text }], details });

/**
 * A trailing star matches by prefix, so "web_*" excludes "web_search"; any other pattern must
 * equal the name.
 */
function isExcluded(name) {
  return options.excludedTools.some((pattern) =>
    pattern.endsWith("*") ? name.startsWith(pattern.slice(0, -1)) : name === pattern,
  );
}

export function availableTools() {
  // The list of chosen tools narrows the built-in ones only. Tools of extensions are left out by
  // exclusion alone.
  const selected = BUILT_IN.filter((name) => options.tools?.includes(name) ?? true);
  return [...selected, ...extensions.tools.keys()].filter((name) => !isExcluded(name));
}

/** Why a call may not run, or undefined when it may. */
async function objection(name, args) {
  if (isExcluded(name) || (BUILT_IN.includes(name) && !availableTools().includes(name))) {
    return `Tool ${name} not found`;
  }
  // Hooks run one after another, and the first that blocks settles the matter.
  for (const hook of extensions.toolCallHooks) {
    const verdict = await hook({ name, args });
    if (verdict?.block) return verdict.reason ?? DENIED;
  }
  const mustAsk = ASKED_IN_MODE[process.env.ORU_DESKTOP_PERMISSION_MODE]?.includes(name);
  // Once any hook is registered, asking is left to the hooks and the dialog is skipped.
  if (!mustAsk || extensions.toolCallHooks.length > 0) return undefined;
  const allowed = await ask({
    method: "confirm",
    title: `Allow ${name}?`,
    message: args.path ?? args.command ?? "",
  });
  return allowed ? undefined : DENIED;
}

async function perform(tool, call, signal) {
  for (const text of tool.updates ?? []) {
    send({ type: "tool_execution_update", ...call, partialResult: textResult(text, tool.details) });
    await sleep(tool.everyMs ?? 10, undefined, { signal });
  }
  await waitAsScripted(tool, signal);
  if (tool.write) {
    mkdirSync(dirname(tool.write.path), { recursive: true });
    writeFileSync(tool.write.path, tool.write.content);
  }
  // The scripted result comes first, then what the extension's tool returns, then "Done.". An
  // empty string still counts as a scripted result.
  const result = tool.result ?? (await extensions.tools.get(tool.name)?.(call.args)) ?? "Done.";
  if (Array.isArray(result.content)) return result;
  return textResult(typeof result === "string" ? result : JSON.stringify(result), tool.details);
}

async function outcome(tool, call, signal) {
  try {
    const reason = await objection(tool.name, call.args);
    // An abort that came while the hooks or the dialog were pending outranks their answer.
    signal.throwIfAborted();
    if (reason !== undefined) return { result: textResult(reason), isError: true, denied: true };
    return { result: await perform(tool, call, signal), isError: tool.isError ?? false };
  } catch (error) {
    // An aborted wait also lands here, and must not be turned into a tool error.
    signal.throwIfAborted();
    return { result: textResult(error.message), isError: true };
  }
}

export async function executeTool(tool, toolCallId, signal) {
  const call = { toolCallId, toolName: tool.name, args: tool.args ?? {} };
  send({ type: "tool_execution_start", ...call });
  const { result, isError, denied } = await outcome(tool, call, signal);
  send({ type: "tool_execution_end", toolCallId, toolName: tool.name, result, isError });
  return { content: result.content, details: tool.details, isError, denied };
}
