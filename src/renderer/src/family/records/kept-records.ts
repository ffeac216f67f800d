import { keptDrafts } from "@renderer/util/kept-drafts";
import { familyKinds, familyRecord } from "@shared/records/family-records";
import * as z from "zod/mini";
import { isTyped } from "./record-draft";

const keptRecord = z.object({
  /** Of the list that it was typed in; a new record becomes one of these. */
  kind: z.enum(familyKinds),
  draft: z.object({
    record: z.nullable(familyRecord),
    title: z.string(),
    notes: z.string(),
    requestId: z.optional(z.string()),
  }),
});

export type KeptRecord = z.infer<typeof keptRecord>;

/** What is typed of a household's records, by their area. */
export const keptRecords = keptDrafts<KeptRecord>(
  (kept) => keptRecord.safeParse(kept).data ?? null,
  ({ draft }) => isTyped(draft),
);
