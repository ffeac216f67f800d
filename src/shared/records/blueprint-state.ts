import { accepts, anyObject, boundedList, unchecked, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import {
  blueprintFault,
  blueprintText,
  validBlueprint,
  type WorkspaceBlueprint,
  workspaceBlueprint,
} from "./workspace-blueprint";

const release = z.object({
  definition: workspaceBlueprint,
  customizations: anyObject,
  digest: blueprintText,
  by: blueprintText,
  at: blueprintText,
  reviewDigest: blueprintText,
});

export type BlueprintRelease = z.infer<typeof release>;

/** The workspace and the update both changed the same part. */
const conflict = z.object({
  path: blueprintText,
  choice: z.nullable(z.enum(["company", "blueprint"])),
  local: unchecked<unknown>(),
  incoming: unchecked<unknown>(),
});

export type BlueprintConflict = z.infer<typeof conflict>;

const pendingChange = z
  .object({
    customizations: anyObject,
    /** What the user chose for each conflict. */
    resolutions: anyObject,
    sourceReleaseId: z.optional(blueprintText),
    sourceEvent: z.optional(wholeFrom(1)),
    digest: z.nullable(blueprintText),
    errors: z.array(blueprintFault),
    conflicts: z.array(conflict),
    changes: z.array(
      z.object({ path: blueprintText, before: unchecked<unknown>(), after: unchecked<unknown>() }),
    ),
    /** Sound only while there are no errors. */
    definition: z.optional(z.custom<WorkspaceBlueprint>()),
  })
  .check(
    z.refine(
      ({ sourceReleaseId, sourceEvent }) => (sourceReleaseId === undefined) === (sourceEvent === undefined),
    ),
    z.refine(({ errors, definition }) => errors.length > 0 || validBlueprint(definition)),
  );

const state = z.object({
  revision: z.int(),
  active: z.nullable(release),
  history: boundedList(release, 50),
  /** What the company suggests now. */
  suggestion: workspaceBlueprint,
  pending: z.nullable(pendingChange),
});

/** The change under review. */
export type BlueprintReview = z.infer<typeof pendingChange>;

/** The blueprint in force, the earlier ones, and the change under review. */
export type BlueprintState = z.infer<typeof state>;

export const validBlueprintState = accepts(state);
