import type { ZolReference } from "@shared/content/workspace-references";
import { accepts, boundedList } from "@shared/util/shapes";
import * as z from "zod/mini";
import { freshness, type GuidePage, hasItsContent, plainText, plainTextOrNull } from "./travel-library";
import type { ZolRecord } from "./zol-record";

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

/** A place with what the user keeps on it. */
export interface DestinationDetail {
  record: ZolRecord;
  /** When the record was read, in milliseconds. */
  checkedAt: number;
  /** Only where it was asked for and the record service offers it. */
  sharedKnowledge?: DestinationKnowledge;
  pinned: boolean;
  /** The page under which guides are kept. */
  hubPageId: string | null;
  guide: GuidePage | null;
}

export interface NamedRecord {
  reference: ZolReference;
  title: string;
}

/** Where the trips lead that have not ended. */
export interface CurrentDestinations {
  destinations: (NamedRecord & { trips: NamedRecord[] })[];
  /** There are more legs than were read, so that destinations may be missing. */
  partialLegs: boolean;
  /** Where the next trips begin; null after the last. */
  nextOffset: number | null;
}
