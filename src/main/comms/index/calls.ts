/*
 * Reads the stored calls and adds the groups each is linked to and the people who took part. A
 * participant's handle is turned into a contact first, and that contact is looked up among the
 * known identities. The detail of one call is picked from the same full list, so it has the same
 * fields as its row there, with related conversations added.
 */
import { isWhatsAppGroup } from "@shared/comms/contact-points";
import { isString } from "@shared/util/guards";
import type { CommsDatabase } from "./comms-database";
import { membership, readLinks } from "./group-links";
import { readIdentities } from "./identities";
import { relatedConversations } from "./related-conversations";
import { type Contact, northAmericanNumber } from "./sender-contact";
import { storedList, storedObject } from "./stored-json";

interface StoredCall {
  id: string;
  source: string;
  at: string;
  /**
   * Stored as JSON text, like raw_flags; readCallRows unpacks both.
   */
  participants: string | null;
  raw_flags: string | null;
  source_present: number;
  remote_handle: string | null;
  remote_kind: string | null;
  direction: string | null;
  medium: string | null;
  duration_seconds: number | null;
}

/** One call; columns that are not named here pass through. */
export interface CommsCallRow extends Omit<StoredCall, "participants" | "raw_flags" | "source_present"> {
  participants: unknown[];
  raw_flags: Record<string, unknown>;
  source_present: boolean;
  groups: string[];
  group_names: string[];
  /** The ids of the people whose addresses took part. */
  people: string[];
  kind: "call";
  source_command: string;
}

/**
 * The source decides how a handle is read, since a WhatsApp id contains an "@" just as an email
 * address does. On WhatsApp a group or a handle without "@" gives null, so it leads to no person.
 */
function participantContact(source: string, handle: unknown): Contact | null {
  if (!isString(handle)) return null;
  const isAddress = handle.includes("@");
  if (source === "whatsapp")
    return isAddress && !isWhatsAppGroup(handle) ? { kind: "whatsapp", value: handle.toLowerCase() } : null;
  if (isAddress) return { kind: "email", value: handle.toLowerCase() };
  const phone = northAmericanNumber(handle);
  return phone ? { kind: "phone", value: phone } : null;
}

/** All calls, newest first. */
export function readCallRows(db: CommsDatabase): CommsCallRow[] {
  const calls = db.all<StoredCall>("SELECT * FROM call_events ORDER BY at DESC, id DESC");
  const peopleOf = readIdentities(db);
  // The links of all calls are read in one go, not once for each call in the loop below.
  const linked = readLinks(
    db,
    "call_links",
    calls.map(({ id }) => id),
  );
  return calls.map((call) => {
    const participants = storedList(call.participants);
    const { groups, group_names } = membership(linked.get(call.id));
    // Two handles of one person would name them twice; the Set below removes that, and sorting
    // makes the order independent of the participants'.
    const people = participants.flatMap((handle) => peopleOf(participantContact(call.source, handle)));
    return {
      ...call,
      participants,
      raw_flags: storedObject(call.raw_flags) ?? {},
      source_present: Boolean(call.source_present),
      groups,
      group_names,
      people: [...new Set(people)].sort(),
      kind: "call",
      source_command: `comms calls show ${call.id}`,
    };
  });
}

export function readCallShow(db: CommsDatabase, id: string) {
  // An id without the prefix is taken for an Apple call: "42" becomes "call:apple:42", while
  // "call:whatsapp:42" stays as it is.
  const callId = id.startsWith("call:") ? id : `call:apple:${id}`;
  const call = readCallRows(db).find((row) => row.id === callId);
  if (!call) throw new Error("No indexed call matches that exact ID.");
  return {
    schema_version: 1 as const,
    operation: "calls_detail",
    item: { ...call, related_conversations: relatedConversations(db, call) },
  };
}
