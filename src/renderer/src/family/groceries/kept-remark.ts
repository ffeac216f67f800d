import type { GroceryState } from "@morlex/planning";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import { FEEDBACK_KINDS } from "./grocery-labels";

const remark = z.object({
  note: z.string(),
  /** Empty for a general note. */
  kind: z.enum(["", ...FEEDBACK_KINDS]),
  itemId: z.string(),
  /** The Sunday of the remark's week: the selected one until something is typed or chosen. */
  week: z.optional(z.string()),
});

/** What the household says of a week, as it is typed. */
export type GroceryRemark = z.infer<typeof remark>;

const isRemark = accepts(remark);

export const readKeptRemark = (kept: unknown) => (isRemark(kept) ? kept : null);

export const isTyped = ({ note, kind }: GroceryRemark) => Boolean(note || kind);

/** The view may have been left before the answer came. */
export const isRecorded = ({ feedback = [] }: GroceryState, { week, note, kind, itemId }: GroceryRemark) =>
  feedback.some(
    (entry) =>
      entry.week === week &&
      entry.note === note &&
      (entry.kind ? entry.kind === kind && entry.itemId === itemId : !kind),
  );
