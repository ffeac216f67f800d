/*
 * Finds senders who match no stored identity and offers them as possible people. SQL first counts
 * messages by channel, chat name, sender and direction; each such set is then turned into a
 * contact, and sets with the same contact are merged, across channels too. Known contacts are left
 * out during the merge and rejected candidates after it, by id. What remains is ordered by message
 * count and cut to the limit, while the total is taken before the cut.
 */
import { sha256 } from "@main/util/digest";
import { isWhatsAppGroup } from "@shared/comms/contact-points";
import type { CommsDatabase } from "./comms-database";
import { type Contact, contactKey, phoneContact } from "./sender-contact";

const MAX_ADDRESS_LENGTH = 320;

export interface PersonCandidate {
  id: string;
  display_name: string;
  contact_kind: Contact["kind"];
  contact_value: string;
  channels: string[];
  message_count: number;
  latest_at: string;
  sample_message_id: string;
}

interface Sent {
  id: string;
  at: string;
  channel: string;
  chat_name: string | null;
  sender: string | null;
  from_me: number;
}

/** Messages of one sender, of which the newest is given. */
interface Counted extends Sent {
  count: number;
}

/**
 * The name is for display; keys and ids are made of kind and value alone, so one contact under two
 * names stays one candidate.
 */
type NamedContact = Contact & { name: string };

/**
 * Splits at the last opening bracket, so a name may hold one itself, and takes one quote off each
 * end of the name. Without a closing bracket at the end, the whole sender is the address and the
 * name is empty, for which callers put in another.
 */
function splitSender(sender: string): { name: string; address: string } {
  const end = sender.trimEnd();
  const open = end.endsWith(">") ? end.lastIndexOf("<") : -1;
  if (open < 0) return { name: "", address: sender };
  const name = end.slice(0, open).trim().replace(/^"/, "").replace(/"$/, "");
  return { name, address: end.slice(open + 1, -1).trim() };
}

/** Who sent a message, unless it was the owner or nobody that could be a person. */
function participantOf({ channel, chat_name, sender, from_me }: Sent): NamedContact | null {
  if (from_me) return null;
  const from = (sender ?? "").trim();
  const { name, address } = splitSender(from);
  switch (channel) {
    case "email":
      if (!/^[^\s@]*@\S*$/.test(address) || address.length > MAX_ADDRESS_LENGTH) return null;
      return { kind: "email", value: address.toLowerCase(), name: name || address };
    case "whatsapp":
      if (!from.includes("@") || from.length > MAX_ADDRESS_LENGTH || isWhatsAppGroup(from)) return null;
      return { kind: "whatsapp", value: from.toLowerCase(), name: chat_name || from };
    case "imessage":
    case "sms":
    case "rcs": {
      // An email address used on a phone channel gets the kind "email", so it merges with the same
      // address seen in mail.
      if (from.includes("@") && address)
        return { kind: "email", value: address.toLowerCase(), name: chat_name || address };
      // Fewer than ten digits, as in a short code, give null and so no candidate.
      const phone = phoneContact(from);
      return phone && { ...phone, name: chat_name || from };
    }
    default:
      return null;
  }
}

/** The comms tool keys its own reviews by ids made of this. */
export const fingerprint = (value: unknown): string => sha256(JSON.stringify(value));

/**
 * Made of kind and value only, so the id stays the same when names or counts change. Rejections
 * are stored under it: another form, order or length would bring rejected candidates back.
 */
const candidateId = ({ kind, value }: Contact): string =>
  `person-candidate:${fingerprint([kind, value]).slice(0, 24)}`;

/**
 * Needs the senders newest first, because the first set met for a contact supplies its name, time
 * and sample message. Later sets add only their count and channel: 3 newer messages by sms and 2
 * older ones by imessage give a count of 5 with the time of the newest sms.
 */
function collectCandidates(senders: Counted[], isKnown: (contact: Contact) => boolean) {
  const candidates = new Map<string, PersonCandidate>();
  for (const message of senders) {
    const contact = participantOf(message);
    if (!contact || isKnown(contact)) continue;
    const key = contactKey(contact);
    const candidate = candidates.get(key);
    if (!candidate) {
      candidates.set(key, {
        id: candidateId(contact),
        display_name: contact.name,
        contact_kind: contact.kind,
        contact_value: contact.value,
        channels: [message.channel],
        message_count: message.count,
        latest_at: message.at,
        sample_message_id: message.id,
      });
      continue;
    }
    candidate.message_count += message.count;
    if (!candidate.channels.includes(message.channel)) candidate.channels.push(message.channel);
  }
  return [...candidates.values()];
}

/**
 * Names are compared in lower case by character code, not by locale. Equal counts and names give
 * 0, and the stable sort then leaves the one with the newer message first.
 */
function byCountThenName(a: PersonCandidate, b: PersonCandidate): number {
  const [first, second] = [a.display_name.toLowerCase(), b.display_name.toLowerCase()];
  return b.message_count - a.message_count || (first < second ? -1 : Number(first > second));
}

/** Senders who are no known person yet, for the owner to accept or reject. */
export function readPeopleCandidates(db: CommsDatabase, limit = 100) {
  // Identities match only if stored in the form that participantOf gives: addresses in lower case,
  // phones as their last ten digits.
  const known = new Set(
    db.all<{ kind: string; value: string }>("SELECT kind, value FROM identities").map(contactKey),
  );
  const rejected = new Set(
    db
      .all<{ id: string }>("SELECT id FROM person_candidate_reviews WHERE state = 'rejected'")
      .map(({ id }) => id),
  );
  // Beside max(), SQLite gives the other columns of the row that has it.
  const senders = db.all<Counted>(
    `SELECT id, max(at) AS at, channel, chat_name, sender, from_me, count(*) AS count FROM messages
     GROUP BY channel, chat_name, sender, from_me ORDER BY max(at) DESC`,
  );
  const candidates = collectCandidates(senders, (contact) => known.has(contactKey(contact)))
    .filter(({ id }) => !rejected.has(id))
    .sort(byCountThenName);
  // Channels were gathered in the order of the newest messages; sorting makes their order
  // independent of that.
  for (const { channels } of candidates) channels.sort();
  return {
    schema_version: 2 as const,
    operation: "people_candidates",
    items: candidates.slice(0, limit),
    total: candidates.length,
    truncated: candidates.length > limit,
  };
}
