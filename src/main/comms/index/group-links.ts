import type { GroupMembership } from "@shared/comms/index-rows";
import type { CommsDatabase } from "./comms-database";

/** Which column of a table of links names the item. */
const LINK_TABLES = {
  links: "message_id",
  memo_links: "memo_id",
  call_links: "call_id",
} as const;

export interface NamedGroup {
  id: string;
  name: string;
}

/** Keeps the order of the rows. */
export function collectLinks(rows: (NamedGroup & { item: string })[]): Map<string, NamedGroup[]> {
  const links = new Map<string, NamedGroup[]>();
  for (const { item, id, name } of rows) {
    const groups = links.get(item);
    if (groups) groups.push({ id, name });
    else links.set(item, [{ id, name }]);
  }
  return links;
}

/** The groups linked to each item, ordered by name. One query, however many items there are. */
export const readLinks = (
  db: CommsDatabase,
  table: keyof typeof LINK_TABLES,
  itemIds: string[],
): Map<string, NamedGroup[]> =>
  collectLinks(
    db.all(
      `SELECT wanted.value AS item, g.id, g.name FROM json_each(?) AS wanted
       JOIN ${table} AS l ON l.${LINK_TABLES[table]} = wanted.value JOIN groups AS g ON g.id = l.group_id
       ORDER BY g.name`,
      JSON.stringify(itemIds),
    ),
  );

export const membership = (linked: NamedGroup[] = [], suggested: NamedGroup[] = []): GroupMembership => ({
  groups: linked.map(({ id }) => id),
  group_names: linked.map(({ name }) => name),
  suggested_groups: suggested.map(({ id }) => id),
  suggested_group_names: suggested.map(({ name }) => name),
});
