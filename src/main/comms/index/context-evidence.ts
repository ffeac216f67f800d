/*
 * Turns messages, recordings and calls into evidence for one subject, the id of a group, and draws
 * decisions and open work from what the classification suggested. Quotes made for the subject are
 * preferred to general ones, and a quote from a message is tied to its source by a lookup in the
 * index. The functions return plain lists or objects for the caller to join, and write nothing.
 */
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { isObject, isString } from "@shared/util/guards";
import { safeText } from "../email/safe-text";
import type { Association } from "./assignments";
import type { CommsCallRow } from "./calls";
import type { CommsDatabase } from "./comms-database";
import type { CommsMemoRow } from "./memos";

const MAX_EXCERPT = 500;

/**
 * These two lists split the actions into decisions and commitments in openWorkOf; a message whose
 * action is in neither adds no work through it.
 */
const DECIDING = ["decide", "reconcile_record"];
const COMMITTING = ["reply", "follow_up", "schedule", "review_document"];

/** Something still to be decided, or promised and not yet done. */
interface OpenWork {
  /**
   * A message or a recording fills its own one of these two ids, so a reader can tell where the
   * work came from.
   */
  message_id?: string;
  memo_id?: string;
  at: string;
  action: string;
  state: unknown;
  evidence: unknown;
}

/**
 * The cut comes after the cleaning, so the limit holds for the text that is returned. What isn't
 * text becomes "".
 */
const safe = (text: unknown): string => (isString(text) ? safeText(text).slice(0, MAX_EXCERPT) : "");

/**
 * A subject missing from the confirmed groups is taken as suggested, without a look at the
 * suggestions.
 */
const association = ({ groups }: { groups: string[] }, subject: string): Association =>
  groups.includes(subject) ? "confirmed" : "suggested";

const sourceOf = (db: CommsDatabase, id: unknown) =>
  isString(id)
    ? db.get<{ at: string; url: string | null }>("SELECT at, url FROM messages WHERE id = ?", id)
    : undefined;

type Classified = CommsMessageRow | CommsMemoRow;

/** What the classification quotes for the subject. */
function quotesFor({ suggestion }: Classified, subject: string): unknown[] | null {
  const quotes = isObject(suggestion?.group_evidence) ? suggestion.group_evidence[subject] : null;
  return Array.isArray(quotes) ? quotes : null;
}

function snippetsOf(row: Classified, subject: string): unknown[] {
  const evidence = row.suggestion?.evidence;
  // An empty list of quotes for the subject stands, since ?? falls back on null alone; the general
  // evidence is used when there is no list.
  return quotesFor(row, subject) ?? (Array.isArray(evidence) ? evidence : []);
}

export function messageEvidence(db: CommsDatabase, row: CommsMessageRow, subject: string): object[] {
  const snippets = snippetsOf(row, subject);
  // With nothing quoted, a message linked to the subject speaks for itself through the start of
  // its text. One that is merely suggested gives no evidence.
  if (snippets.length === 0)
    return row.groups.includes(subject) && row.text
      ? [
          {
            evidence_origin: "source_excerpt",
            message_id: row.id,
            excerpt: safe(row.text),
            source_at: row.at,
            link: row.url,
            association: "confirmed",
          },
        ]
      : [];
  // A quote may come from another message than this row, so time and link are taken from the
  // message quoted. If that one isn't in the index, the quote is dropped.
  return snippets.filter(isObject).flatMap(({ message_id, excerpt }) => {
    const source = sourceOf(db, message_id);
    if (!source) return [];
    return {
      evidence_origin: "ziv_excerpt",
      message_id,
      excerpt: safe(excerpt),
      source_at: source.at,
      link: source.url,
      association: association(row, subject),
    };
  });
}

export function memoEvidence(row: CommsMemoRow, subject: string): object {
  // A recording gives one piece of evidence: the first quote for the subject, or else the start of
  // the transcript.
  const quote = quotesFor(row, subject)?.find(isObject);
  return {
    evidence_origin: "transcript_excerpt",
    memo_id: row.id,
    source_kind: "voice_memo",
    source_at: row.recorded_at,
    excerpt: safe(quote?.excerpt ?? row.transcript),
    association: association(row, subject),
    source_command: row.source_command,
  };
}

/**
 * Direction "incoming", medium "audio" and 61.6 seconds read "incoming audio call; 62 seconds".
 * Calls carry no suggestions, so one without a link to the subject is marked as found through a
 * person's identity.
 */
export const callEvidence = (row: CommsCallRow, subject: string): object => ({
  evidence_origin: "call_metadata",
  call_id: row.id,
  source_at: row.at,
  excerpt: `${row.direction ?? ""} ${row.medium ?? ""} call; ${Math.round(row.duration_seconds ?? 0)} seconds`,
  association: row.groups.includes(subject) ? "confirmed" : "verified_identity",
  link: null,
  source_command: row.source_command,
});

/** The decision that a message tells of. */
export function decisionOf(db: CommsDatabase, row: CommsMessageRow, subject: string): object[] {
  const fact = row.suggestion?.fact;
  if (!isObject(fact) || fact.kind !== "decision" || !isString(fact.message_id)) return [];
  // The decision may stand in another message, whose time and link are used; if the index lacks
  // it, the row's own time serves and the link is null.
  const source = sourceOf(db, fact.message_id);
  return [
    {
      message_id: fact.message_id,
      at: source?.at ?? row.at,
      link: source?.url ?? null,
      excerpt: fact.excerpt,
      association: association(row, subject),
    },
  ];
}

const isSettled = ({ work_state }: { work_state: string | null }): boolean =>
  work_state === "completed" || work_state === "dismissed";

/** What a message leaves to decide, and what it leaves to do. */
export function openWorkOf(
  row: Classified,
  subject: string,
): { decisions: OpenWork[]; commitments: OpenWork[] } {
  const { action, attention, evidence, fact } = row.suggestion ?? {};
  const open = { decisions: [] as OpenWork[], commitments: [] as OpenWork[] };
  // What is completed or dismissed leaves nothing open, whatever the classification says.
  if (isSettled(row)) return open;
  // The stored work state goes before the classification's view of how much attention is due.
  const state = row.work_state ?? attention;
  if ("recorded_at" in row) {
    if (!isString(action) || action === "none") return open;
    // A recording adds at most one entry, and an action unknown to DECIDING counts as a
    // commitment. Messages are stricter: theirs must be in one of the two lists.
    const list = DECIDING.includes(action) ? open.decisions : open.commitments;
    list.push({ memo_id: row.id, at: row.recorded_at, action, state, evidence });
    return open;
  }
  const work = { message_id: row.id, at: row.at, state, evidence: snippetsOf(row, subject) };
  if (isString(action) && DECIDING.includes(action)) open.decisions.push({ ...work, action });
  if (isString(action) && COMMITTING.includes(action)) open.commitments.push({ ...work, action });
  // This comes on top of the action, so a message with the action "reply" and a commitment as its
  // fact adds two commitments.
  if (isObject(fact) && fact.kind === "commitment" && isString(fact.message_id))
    open.commitments.push({
      ...work,
      message_id: fact.message_id,
      action: "explicit_commitment",
      evidence: [fact],
    });
  return open;
}
