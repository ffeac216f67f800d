import { foundIn } from "@shared/util/token-search";
import { type Conversations, conversationsReply } from "../conversations/conversation";
import type { Namesake } from "../people/cloud-person";
import type { requestComms } from "../request";
import {
  type Attention,
  attentionReply,
  connectionsReply,
  directoryReply,
  type ListItem,
  listItem,
  reviewsReply,
  type Source,
} from "./section-replies";

export const LANES = ["to_do", "suggestions", "later", "done"] as const;

/** What the user looks at. `reviewing` swaps a directory of people or topics for the queue of what is proposed for it. */
export interface ShownSection {
  section: "attention" | "conversations" | "people" | "topics" | "connections";
  reviewing: boolean;
  lane: (typeof LANES)[number];
}

export type Section = ShownSection["section"];

/** What has been read for the section, each kind in its own place. */
export interface SectionData {
  attention?: Attention;
  conversations?: Conversations;
  /** Of a directory, or of its queue. */
  items?: ListItem[];
  sources?: Source[];
}

/** What is empty before the reply has come isn't known to be empty. */
export const UNREAD: SectionData = {};

export async function readSection(
  { section, reviewing }: ShownSection,
  request: typeof requestComms,
): Promise<SectionData> {
  switch (section) {
    case "attention":
      return { attention: attentionReply.parse(await request({ kind: "attention" })) };
    case "conversations":
      return { conversations: conversationsReply.parse(await request({ kind: "conversations" })) };
    case "connections":
      return { sources: connectionsReply.parse(await request({ kind: "connections" })).items };
    case "people":
      return readDirectory(reviewing ? "peopleCandidates" : "groups", request);
    case "topics":
      return reviewing ? readReviews(request) : readDirectory("groups", request);
  }
}

const readDirectory = async (kind: "groups" | "peopleCandidates", request: typeof requestComms) =>
  directoryReply.parse(await request({ kind }));

async function readReviews(request: typeof requestComms): Promise<SectionData> {
  const { items, candidates, recordings } = reviewsReply.parse(await request({ kind: "reviews" }));
  return { items: [...items, ...candidates, ...recordings] };
}

/** What stands in the section's list. */
export function sectionItems({ section, reviewing, lane }: ShownSection, data: SectionData): ListItem[] {
  const { attention, items = [] } = data;
  if (section === "attention") return attention?.lanes[lane].items ?? [];
  return reviewing ? items : items.filter(({ kind }) => (kind === "person") === (section === "people"));
}

const SEARCHED = [
  "name",
  "title",
  "chat_name",
  "display_name",
  "contact_value",
  "text",
  "proposed_action",
] as const;

export function searchItems(all: ListItem[], query: string): ListItem[] {
  return foundIn(all, query, (item) => SEARCHED.map((field) => item[field]));
}

/** What is open in the reader. */
export interface Selected extends ListItem {
  /** Of a contact at the hosted service. */
  cloudId?: string;
}

export const cloudItem = ({ id, name }: Namesake): Selected => ({
  ...listItem.parse({ id, name }),
  cloudId: id,
});

/** Not every item has an id, and those without one are not the same. */
export function isSameItem(one: ListItem, other: ListItem | null): boolean {
  return one === other || (one.id !== "" && one.id === other?.id);
}

const TROUBLES = ["error", "reconnect_required", "not_connected"];

/** The sources that need the user. The classification service is no source. */
export function countTroubles(sources: Source[]): number {
  return sources.filter(({ id, access }) => id !== "ziv" && TROUBLES.includes(access)).length;
}

/** Nothing changes when the list has been read anew since the page was asked for. */
export function withNextPage(
  data: Conversations | undefined,
  cursor: string,
  page: Conversations,
): Conversations | undefined {
  if (data?.next_cursor !== cursor) return data;
  const known = new Set(data.items.map(({ id }) => id));
  return { ...page, items: [...data.items, ...page.items.filter(({ id }) => !known.has(id))] };
}
