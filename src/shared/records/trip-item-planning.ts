import { type LibraryBinding, validLibraryBinding } from "@shared/content/library-binding";
import { boundedText, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

/** What a plan item may be bound to; suppliers stand in a field of their own. */
export const plannedLibraryItem = z.custom<LibraryBinding>(
  (value) => validLibraryBinding(value) && (value.kind === "venue" || value.kind === "experience"),
);

export const longText = boundedText(8_000);

export const tripItemPlanning = z.object({
  name: boundedText(200),
  kind: z.string(),
  /** The leg of the route that the item belongs to. */
  legId: z.nullish(z.string()),
  notes: z.optional(longText),
  description: z.optional(longText),
  endDate: z.nullish(z.string().check(z.regex(/^\d{4}-\d{2}-\d{2}$/))),
  library: z.optional(plannedLibraryItem),
  checkedAt: z.optional(wholeFrom(1)),
  supplier: z.nullish(
    z.object({ kind: z.literal("supplier"), id: boundedText(500), name: boundedText(500) }),
  ),
});

/** What is planned for one item of a trip. */
export type TripItemPlanning = z.infer<typeof tripItemPlanning>;
