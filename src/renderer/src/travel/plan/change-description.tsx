import type { PlanChange } from "@shared/records/trip-operation-state";

interface ChangeDescriptionProps {
  change: PlanChange;
  /** Opens the changed item. */
  onOpen?(): void;
}

export function ChangeDescription(_: ChangeDescriptionProps) {
  return null;
}
