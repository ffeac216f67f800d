import { localToday } from "@morlex/planning";
import type { ZolResult } from "@shared/records/zol-result";
import type { GroceryCommand, GrocerySnapshot } from "./grocery-commands";

export type GroceryRequest = GroceryCommand & { expected: number; requestId: string };

/** A remark or an observation stays the same all day. Any other command is about the plan that it was built on. */
function nameOf(command: GroceryCommand, revision: number): string {
  const isRemark = command.type === "feedback" || command.type === "stock";
  return JSON.stringify([command, isRemark ? localToday() : revision]);
}

/**
 * Sends a plan's commands so that each is carried out once. After a lost answer nobody knows whether one was, and who
 * asks for the same again then sends the very same request. `onDone` hears of all that were carried out.
 */
export function createSendOnce(
  send: (request: GroceryRequest) => Promise<ZolResult<GrocerySnapshot>>,
  onDone: (request: GroceryRequest, reply: GrocerySnapshot) => void,
) {
  const unanswered = new Map<string, GroceryRequest>();

  async function ask(name: string, request: GroceryRequest): Promise<ZolResult<GrocerySnapshot>> {
    unanswered.set(name, request);
    const reply = await send(request);
    if (reply.ok || reply.definitive) unanswered.delete(name);
    if (reply.ok) onDone(request, reply.value);
    return reply;
  }

  return async function sendOnce(
    command: GroceryCommand,
    revision: number,
  ): Promise<ZolResult<GrocerySnapshot>> {
    const name = nameOf(command, revision);
    const request = unanswered.get(name) ?? {
      ...command,
      expected: revision,
      requestId: crypto.randomUUID(),
    };
    const reply = await ask(name, request);
    if (reply.ok || !reply.definitive || reply.error !== "conflict") return reply;

    // What has changed the plan may be an earlier command of the user's own. Asked for again it is recognised, and can't
    // be carried out any more, since the plan that it was built on is gone.
    for (const [earlierName, earlier] of unanswered) {
      if (earlier.expected > request.expected) continue;
      const answer = await ask(earlierName, earlier);
      if (answer.ok) return sendOnce(command, answer.value.state.revision);
      if (!answer.definitive) return answer;
    }
    return reply;
  };
}
