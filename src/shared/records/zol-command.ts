import { accepts, boundedText, digest } from "@shared/util/shapes";
import * as z from "zod/mini";
import { referenceOf } from "./record-reference";

/** Of the statement and of the note on it. */
export const MAX_CORRECTION_LENGTH = 2_000;

const command = z.strictObject({
  command: z.literal("relationship.correct"),
  reference: referenceOf("claim"),
  /** The revision of the claim that the user saw. */
  expectedRevision: digest,
  requestId: z.string().check(z.regex(/^[a-zA-Z0-9_-]{8,100}$/)),
  values: z.strictObject({
    statement: boundedText(MAX_CORRECTION_LENGTH).check(z.regex(/\S/)),
    status: z.enum(["confirmed", "dismissed", "done", "review"]),
    review_note: boundedText(MAX_CORRECTION_LENGTH),
  }),
});

/** The user's correction of a claim about a relationship. */
export type ZolCommand = z.infer<typeof command>;

export const validZolCommand = accepts(command);
