/*
 * Builds the record model of a workspace in layers: the members of its profile, then what schema
 * proposals have grown, then the blueprint, then a test's replacements. The result is kept per
 * workspace until one of those sources changes. envelopeOf adds the identity and the digest, which
 * other replies quote too.
 */
import { sha256 } from "@main/util/digest";
import type { ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { Refusal } from "../refusal";
import type { Profile, Workspace } from "../service";
import { projectBlueprint, readBlueprint } from "./blueprint-releases";
import { FAMILY_ENTITIES } from "./family-entities";
import { GENERIC_ENTITIES } from "./generic-entities";
import { AGENCY_ENTITIES } from "./ledger-entities";
import { TRAVEL_ENTITIES } from "./travel-entities";

/**
 * The four left out come from envelopeOf.
 */
type Members = Omit<ZolModel, "protocol" | "authorityId" | "workspaceId" | "modelDigest">;

const TRAVEL: Members = {
  label: "Example Travel",
  currency: "EUR",
  ...TRAVEL_ENTITIES,
  commands: [{ id: "relationship.correct", entity: "claim" }],
  travelOperations: 1,
  workspaceCommands: true,
  placeLibrary: true,
  placeKnowledge: true,
};

/**
 * Later spreads win: the agency's entities and queries take the place of the travel ones, which
 * they already include.
 */
const MEMBERS: Record<Profile, Members> = {
  travel: { ...TRAVEL, blueprintManagement: true },
  "travel-booked": { ...TRAVEL, ...AGENCY_ENTITIES, blueprintManagement: true },
  "travel-plan3": { ...TRAVEL, blueprintManagement: true, travelPlanning: 3 },
  plain: TRAVEL,
  generic: { label: "Example Projects", ...GENERIC_ENTITIES, workspaceCommands: true },
  family: {
    label: "Example Family",
    ...FAMILY_ENTITIES,
    workspaceKind: "shared_workspace",
    writer: { format: "family-writer/1", writable: true, sourceCapturedAt: null },
  },
};

/** What applied schema proposals have made of the first model. */
export interface GrownModel {
  /**
   * Part of the cache key below, unlike the members, so new members need a new version to show.
   */
  version: number;
  members: Pick<ZolModel, "entities" | "queries">;
}

/** The last model of each workspace, and what it was made of: every reply quotes its digest. */
const made = new WeakMap<Workspace, { from: string; model: ZolModel }>();

/** The record model of the workspace, with what a test has replaced in it. */
export function modelOf(workspace: Workspace): ZolModel {
  const blueprint = MEMBERS[workspace.profile].blueprintManagement ? readBlueprint(workspace) : undefined;
  const { model: replaced } = workspace.settings();
  const grown = workspace.state.get<GrownModel>("schema-model", "current");
  // Stands for all that can change the model. A pending blueprint change isn't in it, as it
  // doesn't show in the model.
  const from = JSON.stringify([grown?.version, blueprint?.active?.at, blueprint?.active?.digest, replaced]);
  const last = made.get(workspace);
  if (last?.from === from) return last.model;

  const members = {
    ...MEMBERS[workspace.profile],
    ...grown?.members,
    ...(blueprint?.active && { blueprint: projectBlueprint(blueprint.active, blueprint.history.length) }),
    ...replaced,
  };
  // A replacement of null takes a member away: with placeLibrary set to null, readLibrary finds
  // the feature missing.
  const kept = Object.fromEntries(Object.entries(members).filter(([, value]) => value !== null));
  // The digest covers the members only, since the envelope contains the digest itself.
  const model = { ...envelopeOf(workspace, sha256(canonicalChange(kept))), ...kept } as ZolModel;
  made.set(workspace, { from, model });
  return model;
}

export const envelopeOf = ({ authorityId, recordsId }: Workspace, modelDigest: string) => ({
  protocol: "zol-desktop/1" as const,
  authorityId,
  workspaceId: recordsId,
  modelDigest,
});

export function entityOf(model: ZolModel, key: string) {
  const entity = model.entities.find((each) => each.key === key);
  if (!entity) throw new Refusal(422, "unknown_entity");
  return entity;
}
