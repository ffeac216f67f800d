import { parseJson } from "@shared/util/json";
import { filledText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { record, text } from "../reply-parts";

/** How a reply stands between this computer and the mailbox. One that is "gone" from there may have been sent. */
export type DraftStatus = "local" | "syncing" | "saved" | "gone" | "conflict" | "uncertain" | "unavailable";

const mailboxDraft = record({ draftId: text, revision: text, bodyText: text, threadId: text });

/** The draft that the mailbox has for a mail. */
export type MailboxDraft = z.infer<typeof mailboxDraft>;

const draftReply = record({ data: record({ draft: mailboxDraft }) });

export function readMailboxDraft(reply: unknown): MailboxDraft | null {
  const { draft } = draftReply.parse(reply).data;
  return draft.draftId ? draft : null;
}

const match = z.object({ draftId: filledText(Infinity), revision: filledText(Infinity) });

/** A mailbox's draft as this reply was last matched with it. */
export type Match = z.infer<typeof match>;

export const matchText = ({ draftId, revision }: Match): string => JSON.stringify({ draftId, revision });

/** Null also where the mailbox gave no revision: later on, nothing would tell its draft from a changed one. */
export const readMatch = (stored: string | null): Match | null =>
  match.safeParse(parseJson(stored ?? "")).data ?? null;

interface OpeningSituation {
  /** What this computer has kept. */
  text: string;
  match: Match | null;
  draft: MailboxDraft | null;
  /** Whether a save ended without an answer. */
  isMarked: boolean;
}

/** When a mail is opened. */
export function statusOnOpening({ text, match, draft, isMarked }: OpeningSituation): DraftStatus {
  if (!draft && isMarked) return "uncertain";
  if (!draft) return match && text ? "gone" : "local";
  if (!text || text === draft.bodyText) return "saved";
  const isUnchanged = match?.draftId === draft.draftId && match.revision === draft.revision;
  return isUnchanged ? "local" : "conflict";
}

/** Only a text that nobody else has changed, and whose last save is settled, may be saved. */
export function mayBeginSave(status: DraftStatus): boolean {
  return ["local", "saved", "gone", "unavailable"].includes(status);
}

interface SaveSituation {
  text: string;
  match: Match | null;
  /** What the mailbox has at this moment. */
  draft: MailboxDraft | null;
  isMarked: boolean;
}

/** Which draft a save changes, or null for a new one; a status when it must not be sent. */
export function saveTarget({
  text,
  match,
  draft,
  isMarked,
}: SaveSituation): Match | "conflict" | "uncertain" | null {
  if (!draft) {
    if (match) return "conflict";
    // An earlier save may still arrive, and this one would be the second draft.
    return isMarked ? "uncertain" : null;
  }
  const isSame = draft.draftId === match?.draftId;
  const isOvertaken = isSame
    ? match.revision !== "" && match.revision !== draft.revision
    : draft.bodyText !== text;
  if (isOvertaken) return "conflict";
  return { draftId: draft.draftId, revision: draft.revision || match?.revision || "" };
}

/** Whether the mailbox has exactly what was sent. */
export function holdsReply(
  draft: MailboxDraft | null,
  text: string,
  threadId: string,
): draft is MailboxDraft {
  return draft !== null && draft.bodyText === text && draft.threadId === threadId;
}
