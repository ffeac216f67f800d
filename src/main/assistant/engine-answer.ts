import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import type { AgentMessage } from "@shared/engine/messages";
import { isString } from "@shared/util/guards";
import { recordOf } from "@shared/util/loose";
import { CopilotFailure } from "./copilot-failure";
import { copilotModelError } from "./model-errors";

/** Sends the prompt. The answer is the text of the run's last message, not what was streamed before. */
export function awaitAnswer(
  runtime: Pick<OruRpcManager, "on" | "onEvent" | "sendCommand">,
  prompt: string,
  ended: AbortSignal,
): Promise<string> {
  return new Promise((resolve, reject) => {
    let answer = "";
    const refuse = (providerText: unknown) => reject(new CopilotFailure(copilotModelError(providerText)));
    ended.addEventListener("abort", () => reject(ended.reason));
    runtime.on("status-change", (status) => {
      if (status === "stopped" || status === "error") reject(new CopilotFailure("model"));
    });
    runtime.onEvent("message_end", ({ message }) => {
      if (message?.role !== "assistant") return;
      const { stopReason, errorMessage } = message;
      if (stopReason === "error" || stopReason === "aborted") refuse(errorMessage);
      else answer = textOf(message) ?? answer;
    });
    runtime.onEvent("agent_end", () => resolve(answer));
    runtime.sendCommand({ type: "prompt", message: prompt }).then(({ success, error }) => {
      if (!success) refuse(error);
    }, reject);
  });
}

/** Empty for a message that called a tool: what it says is not yet the answer. */
function textOf({ content }: AgentMessage): string | undefined {
  if (!Array.isArray(content)) return undefined;
  const parts = content.map(recordOf);
  if (parts.some(({ type }) => type === "toolCall")) return "";
  return parts.flatMap(({ type, text }) => (type === "text" && isString(text) ? text : [])).join("\n");
}
