import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { TravelPlanSummary } from "@shared/records/travel-plan-read";
import type { ZolModel } from "@shared/records/zol-model";

export interface TravelVersionedPlanProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  reference: ZolReference;
}

interface PlanSource {
  reference: ZolReference;
  modelDigest: string;
}

export const isOfSamePlan = (one: PlanSource, other: PlanSource): boolean =>
  one.modelDigest === other.modelDigest && zolIdentity(one.reference) === zolIdentity(other.reference);

/** The version that the user chose, while there is one; otherwise the approved one, then the newest. */
export function selectedVersion(
  { versions, approvedVersion }: Pick<TravelPlanSummary, "versions" | "approvedVersion">,
  chosen: number | null,
) {
  const entryOf = (wanted: number | null) => versions.find(({ number }) => number === wanted);
  return entryOf(chosen) ?? entryOf(approvedVersion) ?? versions[0];
}
