/*
 * A small vocabulary for declaring record models. The field constants and builders describe fields
 * without a label, entity() labels them by their keys and works out columns, editing and creation,
 * and connect() adds relations and the queries that follow from them. The constants are shared
 * between many entities, so the functions here copy a field instead of changing it.
 */
import type { ZolEntity, ZolField } from "@shared/records/zol-model";

/**
 * The order of the keys matters: the first four become the columns unless the options name others.
 */
export type Fields = Record<string, ZolField>;

/** "client_id" reads "Client", "start_date" "Start date". */
const labelOf = (key: string) => {
  // Only an "_id" at the end goes.
  const words = key.replace(/_id$/, "").replaceAll("_", " ");
  return words[0]!.toUpperCase() + words.slice(1);
};

/**
 * The empty label is filled in by entity(), which alone knows the key.
 */
const field = (type: string, more: Partial<ZolField> = {}): ZolField => ({ type, label: "", ...more });

export const text = field("text");
export const longText = field("textarea");
export const date = field("date");
export const money = field("money");
export const number = field("number");
export const integer = field("integer");
export const yesNo = field("boolean");
export const ref = (entity: string) => field("ref", { entity });
export const choice = (...keys: string[]) =>
  field("status", { options: keys.map((key) => ({ key, label: labelOf(key) })) });
/**
 * A copy, since setting the flag on the shared constant would make every text field required.
 */
export const required = (declared: ZolField): ZolField => ({ ...declared, required: true });

interface EntityOptions {
  titleField?: string;
  columns?: string[];
  /** Its records can be created and edited. */
  writable?: boolean;
  /** Removing one keeps it as a link of the past. */
  retire?: boolean;
  defaults?: Record<string, string>;
  brief?: boolean;
  profile?: ZolEntity["profile"];
  naming?: unknown;
}

/**
 * For keys whose plural isn't the label with an "s".
 */
const PLURALS: Record<string, string> = {
  company: "Companies",
  time_entry: "Time entries",
  client_person: "Client people",
  person: "People",
  family_source_status: "Family source statuses",
};

export function entity(key: string, fields: Fields, options: EntityOptions = {}): ZolEntity {
  // A title field that the entity doesn't have is left out of the result, so an entity without
  // "name" has to say which field takes its place, as the invoice does with "number".
  const { titleField = "name", writable, retire, defaults = {}, brief, profile, naming } = options;
  const keys = Object.keys(fields);
  const label = labelOf(key);
  return {
    key,
    label,
    plural: PLURALS[key] ?? `${label}s`,
    ...(fields[titleField] && { titleField }),
    columns: options.columns ?? keys.slice(0, 4),
    fields: Object.fromEntries(keys.map((name) => [name, { ...fields[name]!, label: labelOf(name) }])),
    relations: [],
    ...(writable && {
      editing: { fields: keys, ...(retire && { retire }) },
      creation: {
        fields: keys.filter((name) => name !== "relationship_state"),
        defaults,
        ...(naming !== undefined && { naming }),
      },
    }),
    ...(brief && { brief: true }),
    ...(profile && { profile }),
  };
}

/** What belongs to a record: a name for it, the entity of the members and the field that points back. */
export type HasMany = [from: string, as: string, entity: string, field: string];

/** The entities with their relations, and every query that these give. */
export function connect(entities: ZolEntity[], relations: HasMany[]) {
  // For ["company", "projects", "project", "company_id"], the company gets a has-many relation
  // "projects", and the queries gain "company:related:projects" beside "company:all".
  return {
    entities: entities.map((each) => ({
      ...each,
      relations: relations
        .filter(([from]) => from === each.key)
        .map(([, as, entity, field]) => ({ kind: "has-many", entity, as, field })),
    })),
    queries: [
      ...entities.map(({ key, plural }) => ({
        id: `${key}:all`,
        label: plural,
        entity: key,
        contextEntity: null,
      })),
      ...relations.map(([from, as, entity]) => ({
        id: `${from}:related:${as}`,
        label: labelOf(as),
        entity,
        contextEntity: from,
      })),
    ],
  };
}
