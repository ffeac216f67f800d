import type { CommsRequest } from "@shared/comms/comms-request";
import { type Row, row, rows, str } from "../replies";

export const LANES = ["to_do", "suggestions", "later", "done"] as const;
type Lane = (typeof LANES)[number];

/** What the user looks at. `reviewing` swaps a directory of people or topics for the queue of what is proposed for it. */
export interface Place {
  section: "attention" | "conversations" | "people" | "topics" | "connections";
  reviewing: boolean;
  lane: Lane;
}

export type Section = Place["section"];

export function sectionRequest({ section, reviewing }: Place): CommsRequest {
  if (section === "people") return { kind: reviewing ? "peopleCandidates" : "groups" };
  if (section === "topics") return { kind: reviewing ? "reviews" : "groups" };
  return { kind: section };
}

export const laneOf = (data: Row, lane: Lane) => row(row(data.lanes)[lane]);

/** The rows that the reply to a section's request has for its list. */
export function sectionRows({ section, reviewing, lane }: Place, data: Row): Row[] {
  if (section === "attention") return rows(laneOf(data, lane).items);
  const items = rows(data.items);
  if (!reviewing) return items.filter(({ kind }) => (kind === "person") === (section === "people"));
  return section === "people" ? items : [...items, ...rows(data.candidates), ...rows(data.recordings)];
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

export function searchRows(all: Row[], query: string): Row[] {
  const wanted = query.toLowerCase();
  return all.filter((item) => SEARCHED.some((field) => str(item[field]).toLowerCase().includes(wanted)));
}

/** Not every row has an id, and those without one are not the same. */
export function isSameItem(one: Row, other: Row | null): boolean {
  return one === other || (str(one.id) !== "" && one.id === other?.id);
}

const TROUBLES = ["error", "reconnect_required", "not_connected"];

/** The sources that need the user. The classification service is no source. */
export function countTroubles(health: Row): number {
  return rows(health.items).filter(({ id, access }) => id !== "ziv" && TROUBLES.includes(str(access))).length;
}

/** Nothing when the list has been read anew since the page was asked for. */
export function withNextPage(data: Row, cursor: string, page: Row): Row {
  if (data.next_cursor !== cursor) return data;
  const items = rows(data.items);
  const known = new Set(items.map(({ id }) => str(id)));
  return { ...page, items: [...items, ...rows(page.items).filter(({ id }) => !known.has(str(id)))] };
}
