/*
 * Settles proposed contacts: a rejection is noted under the candidate's ID, an acceptance ties the
 * contact to a person. Accepting first finds and checks the candidate through a separate reader,
 * then takes the write lock to choose or create the person and store the identity. An error under
 * the lock leaves neither a new person nor an event behind.
 */
import { randomUUID } from "node:crypto";
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { CommsDatabase } from "../index/comms-database";
import { type PersonCandidate, readPeopleCandidates } from "../index/people-candidates";
import { addGroup } from "./groups";
import { addEvent, inOneStep, now, type WritableIndex } from "./index-writing";

const MAX_CANDIDATES = 500;
const MAX_CONTACT_LENGTH = 320;

export function rejectPersonCandidate(
  index: WritableIndex,
  { id }: IndexRequest<"personCandidateReject">,
): CommsEnvelope {
  inOneStep(index, () => {
    // A later rejection replaces the earlier row, so repeating it does no harm.
    index.db
      .prepare("INSERT OR REPLACE INTO person_candidate_reviews VALUES (?, 'rejected', NULL, ?)")
      .run(id, now());
    addEvent(index, "person-candidate-rejected", { id });
  });
  return { schema_version: 2, operation: "groups", items: [] };
}

/** Looks through all messages, so it comes before the lock. */
function findCandidate({ path }: WritableIndex, id: string): PersonCandidate {
  const reader = new CommsDatabase(path);
  try {
    // Only candidates within the limit can be found; one beyond it is refused like an unknown ID.
    const candidate = readPeopleCandidates(reader, MAX_CANDIDATES).items.find((item) => item.id === id);
    if (candidate) return candidate;
  } finally {
    // Closes the reader on success as well as on failure, before the write begins.
    reader.close();
  }
  throw new Error("Refresh People to review and choose an exact candidate.");
}

function checkContact({ contact_kind: kind, contact_value: value }: PersonCandidate): void {
  // Everything but a phone number needs an "@".
  const isComplete = kind === "phone" || value.includes("@");
  if (!isComplete || value.length > MAX_CONTACT_LENGTH) {
    throw new Error("Supply a complete email address, phone number, or WhatsApp ID.");
  }
}

function findPerson({ db }: WritableIndex, id: string): string {
  const person = db.prepare("SELECT 1 FROM groups WHERE kind = 'person' AND id = ?").get(id);
  if (!person) throw new Error("Choose an exact existing person.");
  return id;
}

/**
 * Has to run inside the caller's transaction. The ID is random, unlike that of `createGroup`, so
 * two people may have the same name.
 */
function createPerson(index: WritableIndex, name: string): string {
  const id = `local:${randomUUID().replaceAll("-", "")}`;
  addGroup(index, { id, kind: "person", name: name.trim() });
  addEvent(index, "group-created", { id });
  return id;
}

/** The contact becomes that of a new person or of one who is known. */
export function acceptPersonCandidate(
  index: WritableIndex,
  request: IndexRequest<"personCandidateAccept">,
): CommsEnvelope {
  const { db } = index;
  const candidate = findCandidate(index, request.id);
  checkContact(candidate);
  const { contact_kind: kind, contact_value: value } = candidate;

  const person = inOneStep(index, () => {
    // A name, even an empty one, asks for a new person; only without one is `personId` used.
    const id =
      request.name === undefined ? findPerson(index, request.personId) : createPerson(index, request.name);
    const owner = db
      .prepare("SELECT person_id FROM identities WHERE kind = ? AND value = ?")
      .pluck()
      .get(kind, value);
    // A contact belongs to one person at most. This throw also takes back a person created just
    // above.
    if (owner !== undefined && owner !== id) {
      throw new Error("This identity is already verified for another person.");
    }
    // If the contact is this person's already, the row stays as it is, though the event is still
    // added.
    db.prepare("INSERT INTO identities VALUES (?, ?, ?, 'manual', ?) ON CONFLICT DO NOTHING").run(
      kind,
      value,
      id,
      now(),
    );
    addEvent(index, "identity-verified", { person_id: id, kind });
    return db.prepare<[string], object>("SELECT * FROM groups WHERE id = ?").get(id);
  });
  return {
    schema_version: 2,
    operation: "groups",
    items: [{ ...person, aliases: [], description: null, topic_type: null }],
  };
}
