/*
 * Offers e-mail addresses that may belong to a person, records the owner's decision on them, and
 * keeps the link from a local person to a hosted one. Candidates are worked out anew from the
 * index on each call, while decisions and links are kept in the tool's own state. Accepting an
 * address also writes an identity to the index.
 */
import { fingerprint, readPeopleCandidates } from "@main/comms/index/people-candidates";
import { insertRows } from "../index/schema";
import { ago } from "../index/times";
import { pageOf, readPersonMessages } from "./person-activity";
import type { Commands, Fields, Tool } from "./tool";

/** Addresses that nobody has yet and that write in the person's own chats. */
function readCandidates(tool: Tool, personId: string) {
  const messages = readPersonMessages(tool, personId);
  return readPeopleCandidates(tool.reads, 500)
    .items.filter(({ contact_kind }) => contact_kind === "email")
    .map(({ contact_value: value, latest_at }) => {
      // The id is derived from the person and the address, so it comes out the same on the next
      // call and finds the stored decision again. The same address has another id for another
      // person, and rejecting it for one leaves it pending for the other.
      const id = `contact:${fingerprint([personId, value]).slice(0, 24)}`;
      // The sender is lower-cased and searched for the address, so a sender with a name around the
      // address matches too. An address without a match stays in the list with count 0 and
      // confidence name.
      const seen = messages.filter(({ row }) => row.sender?.toLowerCase().includes(value));
      return {
        id,
        value,
        review_state: tool.own.get<string>("contact-review", id) ?? "pending",
        confidence: seen.length > 0 ? "associated" : "name",
        observed_count: seen.length,
        latest_at,
        identity_owner: "",
        evidence: seen.map(({ row, association, feed_name }) => ({
          message_id: row.id,
          sender: row.sender,
          at: row.at,
          account: row.account,
          conversation_name: feed_name,
          association,
        })),
      };
    });
}

const updated = { schema_version: 2 as const, operation: "updated" };

/** The candidate is settled either way; an accepted address is the person's from now on. */
function review(tool: Tool, { decision, id, candidateId }: Fields) {
  // An unknown id gives undefined, which fails the check below just as a settled candidate does.
  // An address can therefore be decided once.
  const candidate = readCandidates(tool, id!).find((each) => each.id === candidateId);
  if (candidate?.review_state !== "pending") throw new Error("Choose a pending address.");
  tool.own.set("contact-review", candidate.id, decision === "accept" ? "accepted" : "rejected");
  if (decision === "accept") {
    insertRows(tool.index.db, "identities", [
      { kind: "email", value: candidate.value, person_id: id!, origin: "reviewed", verified_at: ago(0) },
    ]);
  }
  return updated;
}

/** The hosted person that a local one stands for, in one account. */
function linkReply({ own }: Tool, { id, account }: Fields) {
  // The key is account, space, person id. The remove and confirm commands build the same key, so a
  // change to its form has to be made in all three places.
  const cloud_person_id = own.get<string>("hosted-person", `${account} ${id}`);
  return {
    schema_version: 2 as const,
    operation: "person_cloud_link",
    link: cloud_person_id ? { cloud_person_id } : null,
  };
}

export const contactCommands: Commands = {
  "person-contact-candidates {id} --limit {limit} [--candidate-id {candidateId}] [--cursor {cursor}] --json":
    (tool, fields) => ({
      schema_version: 2,
      operation: "person_contact_candidates",
      ...pageOf(
        readCandidates(tool, fields.id!).filter(({ id }) => !fields.candidateId || id === fields.candidateId),
        fields,
      ),
    }),
  "person-contact-review accept {id} {candidateId} --cloud-point-id {cloudPointId} --json": (tool, fields) =>
    review(tool, { ...fields, decision: "accept" }),
  "person-contact-review reject {id} {candidateId} --json": (tool, fields) =>
    review(tool, { ...fields, decision: "reject" }),
  "person-cloud-link show {id} {account} --json": linkReply,
  "person-cloud-link remove {id} {account} --json"(tool, fields) {
    // The reply is read after the change, so it shows a null link here and the new one after a
    // confirm.
    tool.own.delete("hosted-person", `${fields.account} ${fields.id}`);
    return linkReply(tool, fields);
  },
  "person-cloud-link confirm {id} {account} {cloudPersonId} --json"(tool, fields) {
    tool.own.set("hosted-person", `${fields.account} ${fields.id}`, fields.cloudPersonId);
    return linkReply(tool, fields);
  },
};
