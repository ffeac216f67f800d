/*
 * Reads the plan of a trip without changing it, either as a summary of its versions and open draft
 * or as one version in full. Both go through `planOf`, which refuses workspaces whose model lacks
 * version 3 of travel planning. A version is joined to its order by comparing the order's
 * `version` with the version's number.
 */
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import { canonicalChange } from "@shared/util/canonical";
import { modelOf } from "../model/model";
import { referenceTo, rowAt } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { openDraft, readPlan } from "./plan";

/**
 * Limits the versions listed, not those counted: of 60, the summary lists the newest 50, with a
 * total of 60 and `truncated` set.
 */
const MOST_VERSIONS = 50;

function planOf(workspace: Workspace, reference: ZolReference) {
  insist(modelOf(workspace).travelPlanning === 3, "unsupported");
  const trip = rowAt(workspace, reference);
  return { trip, plan: readPlan(workspace, trip.id) };
}

/** The versions of a trip's plan, the newest first, and the draft that is open. */
export function readPlanSummary(workspace: Workspace, reference: ZolReference) {
  const { trip, plan } = planOf(workspace, reference);
  const versions = plan.versions
    .map(({ number, kind, createdAt, items, approval }) => {
      // A version without a matching order is still listed, with a null `order_id` and a change
      // count of 0.
      const order = plan.orders.find(({ version }) => version === number);
      return {
        number,
        kind,
        created_at: createdAt,
        order_id: order?.id ?? null,
        item_count: items.length,
        change_count: order?.changes.length ?? 0,
        approved_by: approval?.by ?? null,
        approved_at: approval?.at ?? null,
        capacity: approval?.capacity ?? null,
      };
    })
    .sort((a, b) => b.number - a.number);
  const draft = openDraft(plan);
  // `plan.current` is 0 until something is approved, and is then reported as null.
  return {
    kind: "travel-planning",
    reference,
    checkedAt: Date.now(),
    data: {
      format: "travel-planning/3",
      trip: { reference: referenceTo(workspace, "trip", trip.id) },
      itinerary: {
        approved_version: plan.current || null,
        version_index: {
          total: versions.length,
          truncated: versions.length > MOST_VERSIONS,
          versions: versions.slice(0, MOST_VERSIONS),
        },
        draft: draft
          ? {
              id: draft.id,
              status: draft.status,
              base_version: draft.baseVersion ?? 0,
              reason: draft.reason,
              changes: draft.changes,
            }
          : null,
      },
    },
  };
}

export function readPlanVersion(workspace: Workspace, reference: ZolReference, wanted: unknown) {
  const { trip, plan } = planOf(workspace, reference);
  // The comparison is strict, so `wanted` must be a number: "3" doesn't find version 3.
  const { number, kind, createdAt, items, approval } = insistFound(
    plan.versions.find((version) => version.number === wanted),
  );
  const order = plan.orders.find(({ version }) => version === number);
  // Kept apart from the envelope because the revision is computed from this part alone.
  const data = {
    format: "travel-plan-version/1",
    number,
    kind,
    created_at: createdAt,
    order_id: order?.id ?? null,
    items: items.map(({ reference: item, title, date, time, planning }) => ({
      reference: item,
      name: title,
      date,
      time,
      description: planning?.description ?? "",
    })),
    approval: approval
      ? {
          by: approval.by,
          at: approval.at,
          capacity: approval.capacity,
          represented_client: referenceTo(workspace, "client", String(trip.values.client_id)),
          client_name: approval.clientName,
          changes: order?.changes ?? [],
        }
      : null,
  };
  // `checkedAt` stays outside the hash, so the time of reading doesn't alter the revision.
  return {
    kind: "travel-plan-version",
    reference,
    checkedAt: Date.now(),
    revision: sha256(canonicalChange(data)),
    data,
  };
}
