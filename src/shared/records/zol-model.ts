import type { BlueprintVersion, ModelSource } from "@shared/hosted/blueprint-version";

export interface ZolEntity {
  key: string;
  label: string;
  plural: string;
  /** A field of type "ref" names the entity it points to. */
  fields: Record<string, { type: string; entity?: string }>;
  relations?: { kind: string; entity: string; as: string; field: string }[];
}

export interface ZolQuery {
  id: string;
  entity: string;
  /** Set when the query lists what belongs to one record of that entity. */
  contextEntity?: string | null;
}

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

/** The record model of a hosted workspace, as far as the navigation reads it. */
export interface ZolModel {
  workspaceKind?: string;
  entities: ZolEntity[];
  queries: ZolQuery[];
  presentation?: ZolPresentation;
  blueprint?: { status: "ready" | "incompatible"; effective?: { experience: ZolExperience } };
  blueprintVersion?: BlueprintVersion;
  modelSource?: ModelSource;
}
