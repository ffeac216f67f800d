/** The compiled source that a record model was built from. */
export interface ModelSource {
  key: string;
  version: string;
  digest: string;
}

export interface KnownBlueprintVersion {
  state: "current" | "update-available" | "review-upgrade";
  companyVersion: number;
  /** The workspace runs its company's own variant of the source. */
  custom: boolean;
  source: { label: string; model: ModelSource };
  latestAvailable: { label: string } | null;
}

export type BlueprintVersion = KnownBlueprintVersion | { state: "unknown" };

export function isKnownVersion(version: BlueprintVersion | undefined): version is KnownBlueprintVersion {
  return version !== undefined && version.state !== "unknown";
}

/** A version counts only while it is pinned to the source that the record model reports. */
export function verifiedBlueprintVersion(
  version: BlueprintVersion | undefined,
  modelSource: ModelSource | undefined,
): BlueprintVersion | undefined {
  if (!isKnownVersion(version) || !modelSource) return version;
  const pinned = version.source.model;
  const matches = (["key", "version", "digest"] as const).every((part) => pinned[part] === modelSource[part]);
  return matches ? version : { state: "unknown" };
}
