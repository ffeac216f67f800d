import { localId } from "@shared/content/content-id";
import { type ContentReference, validReference } from "@shared/content/workspace-references";
import { accepts, boundedList, boundedText, unchecked } from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_RECIPIENTS = 50;
const MAX_SOURCES = 50;

const commsInput = z
  .strictObject({
    /** Of the draft to save anew, at the revision that the sender saw. */
    id: z.optional(localId),
    expectedRevision: unchecked<number>(),
    recipients: boundedList(boundedText(320), MAX_RECIPIENTS),
    subject: boundedText(500),
    body: boundedText(100_000),
    /** The pages, files and records that the message rests on. */
    sources: boundedList(
      z.custom<ContentReference>((value) => validReference(value)),
      MAX_SOURCES,
    ),
  })
  .check(z.refine(({ id, expectedRevision }) => id === undefined || Number.isSafeInteger(expectedRevision)));

export type CommsInput = z.infer<typeof commsInput>;

export const validCommsInput = accepts(commsInput);

const commsApproval = z.object({ id: z.string(), revision: z.int() });

export type CommsApproval = z.infer<typeof commsApproval>;

export const validCommsApproval = accepts(commsApproval);

/** A message that the user may send later; nothing is sent from here. */
export interface CommsDraft {
  version: 1;
  id: string;
  workspaceId: string;
  contentAuthority: string;
  revision: number;
  recipients: string[];
  subject: string;
  body: string;
  sources: ContentReference[];
  /** "ready" once the user approved the text. */
  status: "draft" | "ready";
  updatedAt: number;
  /** Absent for what the user wrote or edited. */
  savedBy?: "assistant";
  /** Whether the assistant wrote it in a conversation that knew something that is the user's alone. */
  personal?: boolean;
  ready?: { revision: number; at: number; actor: "local-desktop-user" };
}
