import { write } from "@main/comms/writer/operations";
import type { WriteRequest } from "@main/comms/writer/written-kinds";
import type { Commands, Fields, Tool } from "./tool";
import { createTopicOfCandidate } from "./topics/candidates";

const decide =
  (kind: WriteRequest["kind"]) =>
  ({ index }: Tool, fields: Fields) =>
    write(index, { kind, ...fields } as WriteRequest);

/** The application can write these rows itself, by the same rules. */
export const ownerCommands: Commands = {
  "item {state} {id} [--until {until}] --json": decide("itemState"),
  "action-create {id} {title} --json": decide("actionCreate"),
  "group create {topicType} {name} --json": decide("groupCreate"),
  "group review {decision} {id} --json": (tool, fields) =>
    createTopicOfCandidate(tool, fields) ?? decide("reviewLink")(tool, fields),
  "person-candidate reject {id} --json": decide("personCandidateReject"),
  "person-candidate accept {id} --person-id {personId} --json": decide("personCandidateAccept"),
  "person-candidate accept {id} {name} --json": decide("personCandidateAccept"),
};
