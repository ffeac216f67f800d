/*
 * Creates groups in the index and returns them in the form of a group listing. The id of a group
 * made by `createGroup` is derived from its type and name, so a repeated request finds the same
 * rows instead of adding new ones. Group, circle mark, topic type and event are written in one
 * transaction.
 */
import { sha256 } from "@main/util/digest";
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { addEvent, inOneStep, now, type WritableIndex } from "./index-writing";

/** The topic types that the index has a kind of group for. */
const OWN_KINDS = ["project", "family", "circle"];
const ID_DIGITS = 20;

const READ_GROUP = `
  SELECT g.*, d.description, t.topic_type, CASE WHEN c.group_id IS NULL THEN g.kind ELSE 'circle' END AS display_kind
  FROM groups AS g
  LEFT JOIN group_descriptions AS d ON d.group_id = g.id
  LEFT JOIN group_metadata AS t ON t.group_id = g.id
  LEFT JOIN circle_groups AS c ON c.group_id = g.id
  WHERE g.id = ?`;

/** Leaves a group that is there already as it is. */
export function addGroup({ db }: WritableIndex, group: { id: string; kind: string; name: string }): void {
  db.prepare("INSERT INTO groups VALUES (?, ?, ?, '[]', NULL, 'manual', ?) ON CONFLICT DO NOTHING").run(
    group.id,
    group.kind,
    group.name,
    now(),
  );
}

/** A topic type and a name, in whatever letter case, make one group. */
export function createGroup(
  index: WritableIndex,
  { name: typed, topicType }: IndexRequest<"groupCreate">,
): CommsEnvelope {
  const { db } = index;
  const name = typed.trim();
  // "Garden" and " garden " give the same id under one topic type, and different ids under two.
  const id = `local:${sha256(JSON.stringify([topicType, name.toLowerCase()])).slice(0, ID_DIGITS)}`;
  const group = inOneStep(index, () => {
    // An existing group keeps the spelling of its first name. Types without a kind of their own
    // are stored as "situation", and the metadata row keeps the real type.
    addGroup(index, { id, kind: OWN_KINDS.includes(topicType) ? topicType : "situation", name });
    if (topicType === "circle") {
      db.prepare("INSERT INTO circle_groups VALUES (?) ON CONFLICT DO NOTHING").run(id);
    }
    db.prepare(
      `INSERT INTO group_metadata (group_id, topic_type) VALUES (?, ?)
       ON CONFLICT (group_id) DO UPDATE SET topic_type = excluded.topic_type`,
    ).run(id, topicType);
    addEvent(index, "group-created", { id });
    // Read back because the stored row may be older than this request and differ from it.
    return db.prepare(READ_GROUP).get(id) as { display_kind: string };
  });
  return {
    schema_version: 1,
    operation: "groups",
    items: [{ ...group, kind: group.display_kind, aliases: [] }],
  };
}
