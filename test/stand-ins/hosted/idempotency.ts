import { sha256 } from "@main/util/digest";
import { canonicalChange } from "@shared/util/canonical";
import { insistCurrent } from "./refusal";
import type { State } from "./state";

interface Settled {
  digest: string;
  reply: unknown;
}

export const digestOf = (body: unknown) => sha256(canonicalChange(body));

/** The reply that the request id has already had; refuses the id when it came with another body. */
export function settledReply(state: State, requestId: string, body: unknown): { reply: unknown } | undefined {
  const settled = state.get<Settled>("settled", requestId);
  insistCurrent(!settled || settled.digest === digestOf(body), "request_conflict");
  return settled;
}

export function settle(state: State, requestId: string, body: unknown, reply: unknown): void {
  state.set("settled", requestId, { digest: digestOf(body), reply } satisfies Settled);
}

/** Makes the change once for each request id, all of it or nothing. A repeated request has the first reply. */
export function writeOnce<Reply>(state: State, requestId: string, body: unknown, write: () => Reply): Reply {
  return state.transaction(() => {
    const earlier = settledReply(state, requestId, body);
    if (earlier) return earlier.reply as Reply;
    const reply = write();
    settle(state, requestId, body, reply);
    return reply;
  });
}
