/*
 * Loads all identities into a map once and returns a lookup over it, so that many senders can be
 * resolved without further queries; later changes to the table don't show in it.
 */
import type { CommsDatabase } from "./comms-database";
import { type Contact, contactKey } from "./sender-contact";

/** Finds the people that an address belongs to. */
export function readIdentities(db: CommsDatabase): (contact: Contact | null) => string[] {
  const people = new Map<string, string[]>();
  const rows = db.all<{ kind: string; value: string; person_id: string }>(
    "SELECT kind, value, person_id FROM identities",
  );
  for (const row of rows) {
    // Stored addresses and looked-up contacts go through the same `contactKey`; otherwise they
    // wouldn't match.
    const key = contactKey(row);
    people.set(key, [...(people.get(key) ?? []), row.person_id]);
  }
  // A null contact and an unknown address both give an empty list.
  return (contact) => (contact && people.get(contactKey(contact))) || [];
}
