/*
 * Lists mailboxes and keeps reply drafts in the account state. Drafts are reached through
 * inMailbox, which refuses a mailbox that is unknown or not connected, and are written through
 * save, which gives them a revision made from their content. A change must name the revision it
 * was based on.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import { z } from "zod";
import { OWNER_ADDRESS } from "../../comms/environment.mjs";
import type { Call } from "../exchange";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { State } from "../state";

const MAILBOXES = [
  { id: "mailbox-work", address: OWNER_ADDRESS, connected: true },
  { id: "mailbox-family", address: "family@example.test", connected: false },
];

const token = z.string().regex(/^[\w-]{1,256}$/);
const address = z.string().max(320).includes("@");

const newDraft = z.strictObject({
  threadId: token,
  parentMessageId: token,
  to: z.array(address).min(1).max(20),
  cc: z.array(address).max(20),
  subject: z.string().max(500),
  bodyText: z.string().max(100_000),
});
const draftChange = newDraft.extend({ expectedRevision: z.string() });

export type Draft = z.output<typeof newDraft> & { draftId: string; mailboxId: string; revision: string };

function save(accounts: State, draft: Omit<Draft, "revision">): Draft {
  // The digest covers the draft without its revision, so the same content under the same id gives
  // the same revision again.
  const saved = { ...draft, revision: sha256(JSON.stringify(draft)) };
  accounts.set("draft", draft.draftId, saved);
  return saved;
}

const inMailbox = (accounts: State, mailboxId: string) => {
  // A mailbox that is listed but not connected counts as not found.
  insistFound(MAILBOXES.find(({ id, connected }) => connected && id === mailboxId));
  return accounts.all<Draft>("draft").filter((draft) => draft.mailboxId === mailboxId);
};

export const listMailboxes = () => ({ mailboxes: MAILBOXES });

/** The newest draft that answers the message. */
export const findDraft = (accounts: State, mailboxId: string, { query }: Call) => ({
  draft:
    inMailbox(accounts, mailboxId).findLast(
      ({ parentMessageId }) => parentMessageId === query.get("parentMessageId"),
    ) ?? null,
});

/** Always one more: whoever asks twice has two. */
export function createDraft(accounts: State, mailboxId: string, { body }: Call) {
  // Called for its check alone: a draft must not be made in a mailbox that is not connected.
  inMailbox(accounts, mailboxId);
  const { success, data } = newDraft.safeParse(body);
  insist(success);
  return { draft: save(accounts, { ...data, draftId: `draft-${randomUUID()}`, mailboxId }) };
}

export function readDraft(accounts: State, mailboxId: string, draftId: string) {
  return { draft: insistFound(inMailbox(accounts, mailboxId).find((each) => each.draftId === draftId)) };
}

export function changeDraft(accounts: State, mailboxId: string, draftId: string, { body }: Call) {
  const { draft } = readDraft(accounts, mailboxId, draftId);
  const { success, data } = draftChange.safeParse(body);
  insist(success);
  // The expected revision is taken out so that it is neither stored nor counted in the new digest.
  const { expectedRevision, ...content } = data;
  insistCurrent(expectedRevision === draft.revision);
  // The parsed content replaces the former draft whole, while both ids come from the arguments and
  // so stay the same.
  return { draft: save(accounts, { ...content, draftId, mailboxId }) };
}
