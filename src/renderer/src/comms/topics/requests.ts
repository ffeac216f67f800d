import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import type { TopicRequest } from "@shared/comms/topic-request";
import { requestComms } from "../request";

type Change = Extract<TopicRequest, { request_id: string }>;
type Values<Op extends Change["op"]> = Omit<Extract<Change, { op: Op }>, "op" | "request_id">;

/** What the topic service answers. */
export async function readTopics(request: TopicRequest): Promise<unknown> {
  return (await requestComms({ kind: "topics", request })).data;
}

/** Each change is one of its own, also when it repeats a failed one. */
export function changeTopics<Op extends Change["op"]>(op: Op, values: Values<Op>): Promise<unknown> {
  return readTopics({ op, request_id: crypto.randomUUID(), ...values } as unknown as TopicRequest);
}

/** For reading a linked conversation, which changes nothing. The user can still make a task of it. */
export async function readTopicSource(request: CommsRequest): Promise<CommsEnvelope> {
  if (request.kind === "actionCreate") return requestComms(request);
  if (request.kind !== "conversationPage" && request.kind !== "emailMessage")
    throw new Error("Read-only topic source");
  return requestComms({ kind: "topicReader", read: request });
}
