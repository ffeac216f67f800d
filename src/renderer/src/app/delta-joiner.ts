import type { AgentEvent, StreamedTextDelta } from "@shared/engine/events";

/** Half a frame: too short to be seen. */
const HOLD_MS = 8;

type PlacedDelta = StreamedTextDelta & { delta: string; offset: number };

function placedDeltaOf(event: AgentEvent): PlacedDelta | undefined {
  const update = event.type === "message_update" ? event.assistantMessageEvent : undefined;
  if (update?.type !== "text_delta" && update?.type !== "thinking_delta") return undefined;
  const { delta, offset } = update;
  return delta === undefined || offset === undefined ? undefined : { ...update, delta, offset };
}

/**
 * Every change of the store costs a copy of it and a run of all selectors, too much for thousands of deltas a
 * second. This joins those that follow each other closely; any other event lets them through first.
 * `turnOnView` names the open turn, if there is one: text held for another is dropped.
 */
export function createDeltaJoiner(deliver: (event: AgentEvent) => void, turnOnView: () => string | null) {
  let held: { update: PlacedDelta; turn: string; timer: ReturnType<typeof setTimeout> } | undefined;

  function flush(): void {
    if (!held) return;
    const { update, turn, timer } = held;
    held = undefined;
    clearTimeout(timer);
    if (turn === turnOnView()) deliver({ type: "message_update", assistantMessageEvent: update });
  }

  function push(event: AgentEvent): void {
    const update = placedDeltaOf(event);
    const turn = turnOnView();
    const earlier = held?.turn === turn ? held.update : undefined;
    if (earlier && update?.type === earlier.type && update.offset === earlier.offset + earlier.delta.length) {
      earlier.delta += update.delta;
      return;
    }
    flush();
    if (update && turn !== null) held = { update, turn, timer: setTimeout(flush, HOLD_MS) };
    else deliver(event);
  }

  return { push, flush };
}
