import type { BlueprintRelease, BlueprintState } from "@shared/records/blueprint-state";
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import { digestOf } from "../idempotency";
import { ACCOUNT, type Workspace } from "../service";
import { TRAVEL_BLUEPRINT } from "./blueprint";

export type Customizations = Record<string, unknown>;

export const releaseOf = (
  definition: WorkspaceBlueprint,
  customizations: Customizations,
  reviewDigest = digestOf([definition, customizations]),
): BlueprintRelease => ({
  definition,
  customizations,
  digest: digestOf([definition, customizations]),
  by: ACCOUNT.label,
  at: new Date().toISOString(),
  reviewDigest,
});

/** The blueprint in force, the earlier ones, and the change under review. */
export const readBlueprint = ({ state }: Workspace): BlueprintState =>
  state.get("blueprint", "all") ?? {
    revision: 1,
    active: { ...releaseOf(TRAVEL_BLUEPRINT, {}), at: "2026-01-01T09:00:00.000Z" },
    history: [],
    suggestion: TRAVEL_BLUEPRINT,
    pending: null,
  };

type Parts = Record<string, Record<string, unknown>>;

/** The value at a path such as "experience" or "pageTemplates.trip". */
export function partAt(definition: WorkspaceBlueprint, path: string): unknown {
  const [section, key] = path.split(".");
  const part = (definition as unknown as Parts)[section!];
  return key === undefined ? part : part?.[key];
}

/** The definition with the workspace's own choices laid over it; null takes a part away. */
export function effectiveBlueprint(definition: WorkspaceBlueprint, customizations: Customizations) {
  const effective = structuredClone(definition) as unknown as Parts;
  for (const [path, value] of Object.entries(customizations)) {
    const [section, key] = path.split(".");
    if (key === undefined) effective[section!] = value as Parts[string];
    else {
      const part = effective[section!] ?? {};
      effective[section!] = part;
      if (value === null) delete part[key];
      else part[key] = value;
    }
  }
  return effective as unknown as WorkspaceBlueprint;
}

/** The blueprint as the record model carries it. A change under review doesn't show in it. */
export function projectBlueprint({ definition, customizations }: BlueprintRelease, earlier: number) {
  const effective = effectiveBlueprint(definition, customizations);
  return {
    key: effective.key,
    version: effective.version,
    label: effective.label,
    digest: digestOf(effective),
    revision: String(earlier + 1),
    status: "ready" as const,
    effective,
  };
}
