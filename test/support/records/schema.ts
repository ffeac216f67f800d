/*
 * Builds a schema proposal and the state that it belongs to, as test data. Both rest on version 4
 * and on one model with a trip's mood field, and the state lists the proposal among its drafts.
 */
import type { SchemaProposal, SchemaState } from "@shared/records/schema-proposals";
import { DIGEST, RECORD_WORKSPACE } from "./records";

const AT = "2026-02-01T10:00:00Z";

const model = {
  workspaceKey: RECORD_WORKSPACE.workspaceId,
  entities: [{ key: "trip", label: "Trip", fields: { mood: { type: "text", label: "Mood" } } }],
};

/** A reviewed draft that adds a field and fills it from another. */
export function schemaProposal(fields: Partial<SchemaProposal> = {}): SchemaProposal {
  const backfills = [{ sourceEntity: "trip", targetEntity: "trip", count: 0 }];
  // The review's draftDigest equals the proposal's digest, while the review's own digest differs,
  // so a test can tell the two apart.
  return {
    id: "proposal-1",
    revision: 2,
    digest: DIGEST,
    baseVersion: 4,
    title: "Mood",
    rationale: "Advisors note it anyway",
    actor: "agent",
    at: AT,
    model,
    input: {
      requestId: "request-1",
      baseVersion: 4,
      title: "Mood",
      rationale: "Advisors note it anyway",
      entities: [],
      fields: [{ entity: "trip", key: "mood" }],
      backfills: [],
    },
    changes: [{ kind: "field", entity: "trip", label: "Mood", field: "mood", type: "text" }],
    status: "draft",
    review: {
      digest: "f".repeat(64),
      draftDigest: DIGEST,
      dataDigest: DIGEST,
      actor: "Ada",
      at: AT,
      backfills,
    },
    ...fields,
  };
}

export function schemaState(fields: Partial<SchemaState> = {}): SchemaState {
  const version = {
    version: 4,
    digest: DIGEST,
    sourceDigest: DIGEST,
    title: "Start",
    actor: "Ada",
    at: AT,
    changes: [],
    backfills: [],
  };
  // A release is the version with its model and provenance added. One object is both current and
  // selected, so a test of an older selection has to pass its own.
  const release = { ...version, model, provenance: { "trip.mood": { introduced: 4, lastChanged: 4 } } };
  return { current: release, selected: release, versions: [version], drafts: [schemaProposal()], ...fields };
}
