import {
  type BlueprintVersion,
  type ModelSource,
  validBlueprintVersion,
  validModelSource,
} from "@shared/hosted/blueprint-version";
import { boundedList, mapOf, scalar, unchecked, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import type { ZolWorkspace } from "./record-reference";
import { type BlueprintProjection, validBlueprintProjection } from "./workspace-blueprint";

const MAX_ENTITIES = 200;
const MAX_QUERIES = 2_000;
const MAX_CREATION_FIELDS = 100;
const MAX_PROFILE_FIELDS = 8;

const text = z.string();
const fieldKeys = z.array(text);
const profileKeys = boundedList(text, MAX_PROFILE_FIELDS);

const field = z.object({
  type: text,
  label: text,
  options: z.nullish(z.array(z.object({ key: text, label: text }))),
  required: unchecked<boolean>(),
  /** The entity that a field of type "ref" points to. */
  entity: unchecked<string>(),
});

export type ZolField = z.infer<typeof field>;

interface ZolRelation {
  kind: string;
  entity: string;
  as: string;
  field: string;
}

const entity = z.object({
  key: text,
  label: text,
  plural: text,
  fields: mapOf(field),
  editing: z.nullish(z.object({ fields: fieldKeys, retire: z.optional(z.boolean()) })),
  creation: z.nullish(
    z.object({
      fields: boundedList(text, MAX_CREATION_FIELDS),
      defaults: mapOf(scalar),
      naming: unchecked<unknown>(),
    }),
  ),
  profile: z.nullish(
    z.object({ summaryField: z.nullish(text), metaFields: profileKeys, detailFields: profileKeys }),
  ),
  columns: z.array(text),
  titleField: unchecked<string>(),
  relations: unchecked<ZolRelation[]>(),
  /** Set when its records have a shared brief. */
  brief: unchecked<unknown>(),
});

export type ZolEntity = z.infer<typeof entity>;

const query = z.object({
  id: text,
  label: text,
  entity: text,
  /** Set when the query lists what belongs to one record of that entity. */
  contextEntity: z.nullable(text),
});

export type ZolQuery = z.infer<typeof query>;

export interface ZolExperience {
  kind: "generic" | "travel";
  /** The keys of the entities to show as collections. */
  navigation: string[];
}

export interface ZolPresentation {
  status: "ready" | "incompatible";
  version?: string;
  experience?: ZolExperience;
}

const model = z.object({
  protocol: z.literal("zol-desktop/1"),
  authorityId: text,
  workspaceId: text,
  /** Changes with the model; every write quotes it. */
  modelDigest: text,
  entities: boundedList(entity, MAX_ENTITIES),
  queries: boundedList(query, MAX_QUERIES),
  travelOperations: z.optional(z.literal(1)),
  travelPlanning: z.optional(z.literal([1, 2, 3])),
  placeKnowledge: z.optional(z.boolean()),
  workspaceKind: z.optional(z.literal("shared_workspace")),
  snapshot: z.optional(
    z.object({
      capturedAt: text.check(z.regex(/^\d{8}T\d{6}Z?$/)),
      readOnly: z.literal(true),
    }),
  ),
  writer: z.optional(
    z.object({
      format: z.literal("family-writer/1"),
      writable: z.boolean(),
      sourceCapturedAt: z.nullable(text),
    }),
  ),
  blueprint: z.optional(z.custom<BlueprintProjection>(validBlueprintProjection)),
  blueprintVersion: z.optional(z.custom<BlueprintVersion>(validBlueprintVersion)),
  modelSource: z.optional(z.custom<ModelSource>(validModelSource)),
  schemaManagement: z.optional(z.boolean()),
  blueprintManagement: z.optional(z.boolean()),
  schemaVersion: z.optional(wholeFrom(1)),
  label: unchecked<string>(),
  currency: unchecked<string>(),
  workspaceCommands: unchecked<boolean>(),
  placeLibrary: unchecked<boolean>(),
  presentation: unchecked<ZolPresentation>(),
  /** The record commands that the model accepts, and for which entity. */
  commands: unchecked<{ id: string; entity: string }[]>(),
});

/** The record model of a hosted workspace. */
export type ZolModel = z.infer<typeof model>;

/** The fields that the entity's other members name are its own. */
function isConsistent({ fields, editing, creation, profile }: ZolEntity): boolean {
  const named = [
    ...(editing?.fields ?? []),
    ...(creation ? [...creation.fields, ...Object.keys(creation.defaults)] : []),
    ...(profile ? [...profile.metaFields, ...profile.detailFields] : []),
  ];
  const summary = profile?.summaryField;
  const summaryType = summary && Object.hasOwn(fields, summary) && fields[summary]?.type;
  return (
    named.every((key) => Object.hasOwn(fields, key)) &&
    new Set(creation?.fields).size === (creation?.fields.length ?? 0) &&
    (!summary || summaryType === "text" || summaryType === "textarea")
  );
}

/** Whether the application can work with this model of the given workspace. */
export function validZolModel(value: unknown, workspace: ZolWorkspace): value is ZolModel {
  const { data } = model.safeParse(value);
  if (!data) return false;
  const entityKeys = new Set(data.entities.map(({ key }) => key));
  return (
    data.authorityId === workspace.authorityId &&
    data.workspaceId === workspace.workspaceId &&
    data.entities.every(isConsistent) &&
    data.queries.every(({ entity }) => entityKeys.has(entity))
  );
}
