/*
 * Reads the groups together with their descriptions and topic types, which are kept in tables of
 * their own. The query settles the kind to show, then `topicType` fills in a missing type from
 * that kind, so the kind must be replaced first.
 */
import type { CommsDatabase } from "./comms-database";
import { storedList } from "./stored-json";

/** A person, circle, project or other topic; columns that are not named here pass through. */
export interface CommsGroup {
  id: string;
  kind: string;
  name: string | null;
  aliases: unknown[];
  description: string | null;
  topic_type: string | null;
}

/**
 * Stands in for no limit, so that a lookup by id doesn't miss groups beyond the default 200 of
 * `readGroups`.
 */
const ALL_GROUPS = 1_000_000;

function topicType({ kind, topic_type }: CommsGroup): string | null {
  // A stored type wins, and a person without one stays without. A group stored as another kind but
  // listed in `circle_groups` arrives here as a circle and gets "circle".
  if (topic_type || kind === "person") return topic_type;
  return kind === "circle" || kind === "project" ? kind : "other";
}

/** The groups by kind, then by name. */
export function readGroups(db: CommsDatabase, limit = 200): CommsGroup[] {
  const rows = db.all<Omit<CommsGroup, "aliases"> & { aliases: unknown; shown_kind: unknown }>(
    `SELECT g.*, d.description, t.topic_type,
       CASE WHEN EXISTS (SELECT 1 FROM circle_groups AS c WHERE c.group_id = g.id) THEN 'circle' ELSE g.kind END
         AS shown_kind
     FROM groups AS g LEFT JOIN group_descriptions AS d ON d.group_id = g.id
       LEFT JOIN group_metadata AS t ON t.group_id = g.id
     ORDER BY shown_kind, g.name LIMIT ?`,
    limit,
  );
  return rows.map(({ shown_kind, ...columns }) => {
    const group = { ...columns, kind: String(shown_kind), aliases: storedList(columns.aliases) };
    return { ...group, topic_type: topicType(group) };
  });
}

/** The groups by their ids. */
export const groupsById = (db: CommsDatabase, limit = ALL_GROUPS): Map<string, CommsGroup> =>
  new Map(readGroups(db, limit).map((group) => [group.id, group]));
