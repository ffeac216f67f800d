import { collectionEntity } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";

export function isFamilyWorkspace({ workspaceKind, queries }: ZolModel): boolean {
  return workspaceKind === "shared_workspace" && queries.some(({ id }) => id === "household:all");
}

export function familyTravelExperience(model: ZolModel): { trip: ZolEntity } | null {
  const incompatible = [model.presentation?.status, model.blueprint?.status].includes("incompatible");
  const trip = collectionEntity(model, "personal_trip");
  return trip && isFamilyWorkspace(model) && !incompatible ? { trip } : null;
}
