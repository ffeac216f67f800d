import type { TravelPackSource } from "@shared/records/travel-operations";
import type { TripTiming } from "@shared/records/trip-operation-state";
import { byServiceTime } from "@shared/travel/trip-presentation";
import { parseJson } from "@shared/util/json";
import * as z from "zod/mini";

const text = z.nullish(z.string());
const named = { id: z.string(), name: z.string() };

const travelerContent = z.object({
  trip: z.object({ id: text, name: text, start: text, end: text }),
  items: z.array(z.object({ ...named, date: text, time: text, description: text, status: text })),
  contacts: z.array(z.object({ ...named, phone: text, email: text })),
  documents: z.array(z.object(named)),
  practical_information: text,
});

/** What a traveler will see. */
export type TravelerContent = z.infer<typeof travelerContent>;

const savedContent = z.extend(travelerContent, { format: z.literal("traveler-preview/1") });

/** By day and time, whatever order the service has the items in. */
export const inServiceOrder = <Pack extends { items: Partial<TripTiming>[] }>(pack: Pack): Pack => ({
  ...pack,
  items: pack.items.toSorted(byServiceTime),
});

/** What a saved version holds; null when that can't be shown. */
export function savedTravelerContent(content: string): TravelerContent | null {
  const { data } = savedContent.safeParse(parseJson(content));
  return data ? inServiceOrder(data) : null;
}

const documentKind = z.literal(["ticket", "voucher", "practical_information"]);
export type DocumentKind = z.infer<typeof documentKind>;

/** What an advisor puts into a pack, in the order of choosing. */
export const packSelection = z.object({
  items: z.array(z.string()),
  contacts: z.array(z.string()),
  documents: z.array(z.object({ id: z.string(), kind: documentKind })),
  practical: z.string(),
  /** The items that there were to choose from. */
  offered: z.array(z.string()),
});
export type PackSelection = z.infer<typeof packSelection>;

/** The whole itinerary, and nothing that has to be reviewed first. */
export function usualSelection({ items }: TravelPackSource): PackSelection {
  const offered = items.map(({ id }) => id);
  return { items: offered, contacts: [], documents: [], practical: "", offered };
}

/** What was chosen at an earlier visit, without what is gone since, and with what the plan has gained. */
export function resumedSelection(kept: PackSelection, source: TravelPackSource): PackSelection {
  const { items: offered } = usualSelection(source);
  const gained = offered.filter((id) => !kept.offered.includes(id));
  return {
    ...kept,
    items: [...kept.items.filter((id) => offered.includes(id)), ...gained],
    contacts: kept.contacts.filter((id) => source.contacts.some((contact) => contact.id === id)),
    documents: kept.documents.filter(({ id }) => source.documents.some((document) => document.id === id)),
    offered,
  };
}

export const withTick = (ids: string[], id: string, isTicked: boolean): string[] => [
  ...ids.filter((each) => each !== id),
  ...(isTicked ? [id] : []),
];

/** Without a kind, the document is left out. */
export const withDocument = (
  documents: PackSelection["documents"],
  id: string,
  kind: DocumentKind | "",
): PackSelection["documents"] => [
  ...documents.filter((each) => each.id !== id),
  ...(kind ? [{ id, kind }] : []),
];

/** The selected parts of the sources, in the order of these. */
export function composePack(source: TravelPackSource, selection: PackSelection) {
  return {
    trip: source.trip,
    approved_version: source.approved_version,
    items: source.items.filter(({ id }) => selection.items.includes(id)),
    contacts: source.contacts.filter(({ id }) => selection.contacts.includes(id)),
    documents: source.documents.filter(({ id }) => selection.documents.some((each) => each.id === id)),
    practical_information: selection.practical,
  } satisfies TravelerContent & { approved_version: number | null };
}

export const sentSelection = ({ items, contacts, documents, practical }: PackSelection) => ({
  item_ids: items,
  contact_ids: contacts,
  documents: documents.map((document) => ({ ...document, reviewed_for_traveler: true })),
  practical_information: practical,
});
