/*
 * Holds the rules of the contract dialog apart from its view: the draft it opens with, whether
 * that draft can be saved, and the values sent for it.
 */
import { localDate } from "@renderer/util/local-date";
import type { EvidenceUpload } from "@shared/records/evidence-files";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import type { ZolDocument } from "@shared/records/zol-record";

export const MAX_CONTRACT_NOTE = 2_000;

const CONTRACT_COPY = /\.(pdf|png|jpe?g|webp)$/i;
const CONTRACT_MIME = /^(application\/pdf$|image\/)/;

/** A step of the contract as it is typed. */
export interface ContractDraft {
  method: ContractEvent["method"];
  /** In local time, as "2027-06-12T09:30". */
  when: string;
  link: string;
  note: string;
}

/**
 * Pads the time to the form that a `datetime-local` input needs, so five past nine is "09:05". The
 * document's text is cut to the length that the note field allows.
 */
export function openingContract(document: ZolDocument | undefined, now = new Date()): ContractDraft {
  const time = [now.getHours(), now.getMinutes()].map((part) => String(part).padStart(2, "0")).join(":");
  return {
    method: "email",
    when: `${localDate(now)}T${time}`,
    link: "",
    note: document ? `${document.name}\n${document.excerpt}`.slice(0, MAX_CONTRACT_NOTE) : "",
  };
}

/** Whether something is missing that only the user can add. */
export function isContractIncomplete(
  kind: ContractEvent["kind"],
  { when, method, link, note }: ContractDraft,
  files: EvidenceUpload[],
  document?: ZolDocument,
): boolean {
  if (!when) return true;
  if (kind === "note") return !note.trim();
  if (kind === "sent") return method === "email" && !link.trim();
  // A signed contract needs a copy, either a picked file judged by its name or the filed document
  // judged by its type: "contract.PDF" will do, "contract.docx" won't.
  return !files.some(({ name }) => CONTRACT_COPY.test(name)) && !CONTRACT_MIME.test(document?.mime ?? "");
}

/**
 * A `when` without a zone is read as local time, so 09:30 at UTC+2 is sent as 07:30Z. An empty one
 * throws.
 */
export const contractValues = (
  kind: ContractEvent["kind"],
  { when, method, link, note }: ContractDraft,
  attachments: EvidenceUpload[],
  document?: ZolDocument,
) => ({
  kind,
  method,
  link,
  note,
  occurredAt: new Date(when).toISOString(),
  attachments,
  ...(document && { attachmentIds: [document.reference.recordId] }),
});
