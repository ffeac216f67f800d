import { RELOAD_INTERVAL_MS, useLiveRead } from "@renderer/util/use-live-read";
import type { ReferenceResolution } from "@shared/content/types";
import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { useContentWorkspace } from "./content-workspace";
import { onReferencesChanged, resolve } from "./resolve-reference";

type UnresolvedState = Exclude<ReferenceResolution["state"], "ready">;

/** Why a reference leads nowhere. */
export const UNRESOLVED_TEXTS: Record<UnresolvedState, TextKey> = {
  unavailable: "contentReferences.unavailable",
  ambiguous: "contentReferences.ambiguous",
  missing: "contentReferences.missing",
  trashed: "contentReferences.trashed",
  "missing-block": "contentReferences.missingBlock",
  "missing-revision": "contentReferences.missingRevision",
};

/** Where a reference leads now; undefined while that is being found out. */
export function useReference(reference: ContentReference): ReferenceResolution | undefined {
  const workspaceId = useContentWorkspace(reference);
  const { value, error } = useLiveRead({
    key: JSON.stringify([workspaceId, referenceIdentity(reference)]),
    read: () => resolve(reference),
    subscribe: onReferencesChanged,
    // Changes of hosted records aren't always announced.
    intervalMs: reference.authority === "zol" ? RELOAD_INTERVAL_MS : undefined,
    keepsValue: () => false,
  });
  return value ?? (error ? { state: "unavailable" } : undefined);
}
