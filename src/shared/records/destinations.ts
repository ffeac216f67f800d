import { accepts, boundedList } from "@shared/util/shapes";
import * as z from "zod/mini";
import { freshness, hasItsContent, plainText, plainTextOrNull } from "./travel-library";

const MAX_DESTINATIONS = 5;
const MAX_PLACES = 20;

const entry = z.object({
  id: plainText(500, 1),
  name: plainText(500),
  summary: plainText(1_800),
  kind: plainText(100),
  url: plainTextOrNull(2_000),
  updatedAt: plainTextOrNull(100),
});

export type DestinationEntry = z.infer<typeof entry>;

const content = z
  .object({
    sourceId: plainText(500),
    sourceWorkspaceId: plainText(200),
    /** How many there are, listed or not. */
    totals: z.object({ destinations: z.int(), venues: z.int(), experiences: z.int() }),
    destinations: boundedList(entry, MAX_DESTINATIONS),
    venues: boundedList(entry, MAX_PLACES),
    experiences: boundedList(entry, MAX_PLACES),
  })
  .check(
    z.refine(({ totals, ...lists }) =>
      (["destinations", "venues", "experiences"] as const).every(
        (name) => totals[name] >= lists[name].length,
      ),
    ),
  );

const destinationKnowledge = z.object({ ...freshness, content: z.nullable(content) }).check(hasItsContent);

/** What the travel library knows of a place. */
export type DestinationKnowledge = z.infer<typeof destinationKnowledge>;

export const validDestinationKnowledge = accepts(destinationKnowledge);
