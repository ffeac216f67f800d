/*
 * Runs the review, cancel and apply actions on a workspace blueprint. A review compares the
 * requested definition and customizations with the active release and stores the result as
 * pending; apply turns that pending result into the active release and moves the former one to the
 * history. The digest links the two steps: it exists only when the review found no errors and
 * every conflict has a choice, and apply must send it back.
 */
import { sha256 } from "@main/util/digest";
import { validBlueprint, type WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import { canonicalChange } from "@shared/util/canonical";
import {
  type Customizations,
  effectiveBlueprint,
  partAt,
  readBlueprint,
  releaseOf,
} from "../model/blueprint-releases";
import { insist, insistCurrent } from "../refusal";
import type { Workspace } from "../service";

const SECTIONS = ["profiles", "pageTemplates", "creationFlows", "operationalDefaults", "briefDefaults"];

/**
 * With one profile under the key a, this gives experience and profiles.a.
 */
const pathsOf = (definition: WorkspaceBlueprint) => [
  "experience",
  ...SECTIONS.flatMap((section) =>
    Object.keys(partAt(definition, section) ?? {}).map((key) => `${section}.${key}`),
  ),
];

/**
 * A missing part counts as null, so absent and null do not differ.
 */
const differ = (left: unknown, right: unknown) =>
  canonicalChange(left ?? null) !== canonicalChange(right ?? null);

interface ReviewValues {
  definition?: WorkspaceBlueprint;
  customizations?: Customizations;
  resolutions?: Record<string, "company" | "blueprint">;
  sourceReleaseId?: string;
}

/** Compares what is asked for with what is in force. It can be applied once every conflict has been decided. */
function reviewChange(workspace: Workspace, values: ReviewValues) {
  const { active } = readBlueprint(workspace);
  const { definition, customizations = {}, resolutions = {}, sourceReleaseId } = values;
  const common = {
    customizations,
    resolutions,
    ...(sourceReleaseId && { sourceReleaseId, sourceEvent: 1 }),
  };
  const refused = { ...common, digest: null, conflicts: [], changes: [] };
  // The null digest in refused keeps such a review from being applied.
  if (!validBlueprint(definition))
    return { ...refused, errors: [{ path: "release", code: "invalid-definition" }] };

  // A conflict is a customized path whose part differs between the active release and the new one;
  // with no active release there are none.
  const conflicts = Object.keys(customizations)
    .filter((path) => active && differ(partAt(active.definition, path), partAt(definition, path)))
    .map((path) => ({
      path,
      choice: resolutions[path] ?? null,
      local: customizations[path],
      incoming: partAt(definition, path) ?? null,
    }));
  // Choosing blueprint drops the local value; company, or no choice yet, keeps it in the preview.
  const dropped = conflicts.filter(({ choice }) => choice === "blueprint").map(({ path }) => path);
  const kept = Object.fromEntries(Object.entries(customizations).filter(([path]) => !dropped.includes(path)));
  const after = effectiveBlueprint(definition, kept);
  if (!validBlueprint(after))
    return { ...refused, errors: [{ path: "release", code: "invalid-customization" }] };

  const before = active && effectiveBlueprint(active.definition, active.customizations);
  // Paths of both sides are needed, or parts that the new definition removes would not be listed.
  const paths = new Set([...(before ? pathsOf(before) : []), ...pathsOf(after)]);
  const changes = [...paths]
    .map((path) => ({
      path,
      before: before ? (partAt(before, path) ?? null) : null,
      after: partAt(after, path) ?? null,
    }))
    .filter((change) => differ(change.before, change.after));
  // With no conflicts this is true, so the digest is there at once.
  const isDecided = conflicts.every(({ choice }) => choice !== null);
  return {
    ...common,
    customizations: kept,
    definition,
    errors: [],
    conflicts,
    changes,
    digest: isDecided ? sha256(canonicalChange([definition, kept, active?.digest ?? null])) : null,
  };
}

export function runBlueprintAction(
  workspace: Workspace,
  action: string,
  values: Record<string, unknown>,
): void {
  const state = readBlueprint(workspace);
  const { pending, active, history } = state;
  const store = (changes: object) =>
    workspace.state.set("blueprint", "all", { ...state, revision: state.revision + 1, ...changes });

  if (action === "review") store({ pending: reviewChange(workspace, values) });
  else if (action === "cancel") store({ pending: null });
  else {
    insist(action === "apply" && pending?.digest && pending.definition, "unsupported");
    insistCurrent(values.digest === pending.digest);
    // With 50 releases in the history, one more pushes out the oldest; a first apply adds none.
    store({
      pending: null,
      active: releaseOf(pending.definition, pending.customizations, pending.digest),
      history: active ? [...history, active].slice(-50) : history,
    });
  }
}
