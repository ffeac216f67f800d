/*
 * Pushes a burst of text deltas and one other event through the joiner, then polls, since the last
 * delta comes out without a further push. Deltas join only where the offset continues the text
 * before: z at 9 stays apart from ab, which ends at 2.
 */
import { createDeltaJoiner } from "@renderer/app/delta-joiner";
import type { AgentEvent } from "@shared/engine/events";
import { expect, test } from "vitest";

const text = (delta: string, offset: number): AgentEvent => ({
  type: "message_update",
  assistantMessageEvent: { type: "text_delta", delta, offset },
});

test("joins neighbouring deltas, keeps the order, and drops what was held for another session", async () => {
  const delivered: AgentEvent[] = [];
  let turn = "first";
  const { push } = createDeltaJoiner(
    (event) => delivered.push(event),
    () => turn,
  );
  for (const event of [
    text("a", 0),
    text("b", 1),
    text("z", 9),
    { type: "message_end" } as const,
    text("old", 0),
  ])
    push(event);
  // The turn changes while old is still held, so it must not be delivered.
  turn = "second";
  push(text("new", 3));
  await expect
    .poll(() => delivered)
    .toEqual([text("ab", 0), text("z", 9), { type: "message_end" }, text("new", 3)]);
});
