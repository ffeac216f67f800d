import type { BlueprintVersion, ModelSource } from "@shared/hosted/blueprint-version";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import type { BlueprintConflict, BlueprintReview } from "@shared/records/blueprint-state";

/** The newest published release, when the workspace could move to it. */
export function availableSourceUpgrade(
  reported: BlueprintVersion | undefined,
  modelSource: ModelSource | undefined,
) {
  const version = modelSource && verifiedBlueprintVersion(reported, modelSource);
  return isKnownVersion(version) && version.state === "update-available" ? version.latestAvailable : null;
}

/** What a request for a review carries. */
export function blueprintReviewValues(
  definition: unknown,
  customizations: unknown,
  resolutions: Record<string, unknown>,
  sourceReleaseId?: string,
) {
  return { definition, customizations, resolutions, ...(sourceReleaseId && { sourceReleaseId }) };
}

/** The same review again, with one conflict decided. */
export function conflictReviewValues(
  pending: BlueprintReview,
  path: string,
  choice: NonNullable<BlueprintConflict["choice"]>,
) {
  // The workspace's own values have to stay in the request, whichever the user chooses.
  const local = pending.conflicts.map((conflict) => [conflict.path, conflict.local ?? null]);
  return blueprintReviewValues(
    pending.definition,
    { ...pending.customizations, ...Object.fromEntries(local) },
    { ...pending.resolutions, [path]: choice },
    pending.sourceReleaseId,
  );
}
