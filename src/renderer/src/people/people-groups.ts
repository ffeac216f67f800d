import { own } from "@renderer/records/display-value";
import { shownTitle } from "@shared/content/readable-title";
import type { TextKey } from "@shared/i18n/translate";
import type { ZolRecord } from "@shared/records/zol-record";

/** What joins a person to a client, or to a trip. */
export type Relationship = Pick<ZolRecord, "values" | "references">;

const CLIENT_GROUPS = {
  family: ["family_member", "parent", "child", "grandparent"],
  team: ["nanny", "chef", "driver", "assistant"],
  contacts: ["other", "emergency_contact"],
};

const GROUP_LABELS = {
  family: "workspacePeople.family",
  team: "workspacePeople.team",
  contacts: "workspacePeople.contacts",
  traveling: "workspacePeople.traveling",
  local_support: "workspacePeople.localSupport",
  unspecified: "workspacePeople.unspecified",
} satisfies Record<string, TextKey>;

export type PeopleGroup = keyof typeof GROUP_LABELS;

const ORDER = Object.keys(GROUP_LABELS) as PeopleGroup[];

/** Where a person belongs: with a client it is their role that decides, on a trip only whether they travel. */
export function peopleGroup({ values }: Pick<Relationship, "values">, mode: "trip" | "client"): PeopleGroup {
  if (mode === "trip") {
    const involvement = String(values.involvement);
    return involvement === "traveling" || involvement === "local_support" ? involvement : "unspecified";
  }
  const role = String(values.role);
  return ORDER.find((group) => own<string[]>(CLIENT_GROUPS, group)?.includes(role)) ?? "unspecified";
}

/** The groups that have someone, in their order. */
export function groupedPeople<Row extends Relationship>(rows: Row[], mode: "trip" | "client") {
  return ORDER.map((group) => ({
    group,
    label: GROUP_LABELS[group],
    rows: rows.filter((row) => peopleGroup(row, mode) === group),
  })).filter((each) => each.rows.length > 0);
}

type PersonField = "person_id" | "traveler_id";

/** The person behind a relationship. Models differ in the field that names them; the `preferred` one goes first. */
export function linkedPerson({ references }: Pick<Relationship, "references">, preferred: PersonField) {
  const other = preferred === "person_id" ? "traveler_id" : "person_id";
  return own(references, preferred) ?? own(references, other);
}

/** What a relationship leads to, as people call it. */
export const linkTitle = ({ reference, title }: ZolRecord["references"][string]): string =>
  shownTitle(title, reference.recordId);

/** Whom an assignment to a trip is about; without a record of theirs, the assignment itself has to do. */
export function assignedPerson(assignment: Pick<ZolRecord, "references" | "reference" | "title">) {
  const person = linkedPerson(assignment, "traveler_id");
  return { name: person?.title || assignment.title, reference: person?.reference ?? assignment.reference };
}
