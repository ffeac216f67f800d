import { collectionEntity, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";

/** The entities shown as collections, in the one order that sidebar and search share. */
export function collectionNavigationKeys(model: ZolModel): string[] {
  const { presentation, blueprint } = model;
  if (presentation || blueprint) {
    const effective = blueprint?.status === "ready" ? blueprint.effective : undefined;
    const { navigation } = presentation?.experience ?? effective?.experience ?? {};
    return [...new Set(navigation)].filter((key) => collectionEntity(model, key));
  }
  const experience = workspaceExperience(model);
  return experience.kind === "travel" ? [experience.client.key, experience.trip.key] : [];
}
