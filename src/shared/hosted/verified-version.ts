// Apart from the schemas, which would bring their library into the page's first load.
import type { BlueprintVersion, KnownBlueprintVersion, ModelSource } from "./blueprint-version";

export function isKnownVersion(
  version: BlueprintVersion | null | undefined,
): version is KnownBlueprintVersion {
  return !!version && version.state !== "unknown";
}

/** A version counts only while it is pinned to the source that the record model reports. */
export function verifiedBlueprintVersion(
  version: BlueprintVersion | undefined,
  modelSource: ModelSource | undefined,
): BlueprintVersion | undefined {
  if (!isKnownVersion(version) || !modelSource) return version;
  const pinned = version.source.model;
  const matches = (["key", "version", "digest"] as const).every((part) => pinned[part] === modelSource[part]);
  return matches ? version : { state: "unknown", label: "Version unknown" };
}
