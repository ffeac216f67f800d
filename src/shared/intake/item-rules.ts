import type { IntakeItem } from "./intake-batch";

/** Whether what is to be filed is settled, so that neither the user nor the analysis may change it. */
export const isLocked = ({ status, request, privateRequest }: IntakeItem): boolean =>
  status === "saved" || request !== undefined || privateRequest !== undefined;

type Reviewed = Pick<
  IntakeItem,
  "name" | "mime" | "status" | "skipped" | "destination" | "duplicate" | "privateDuplicateId" | "reuse"
>;

/** The equal document that is filed already, where this one is to go. */
export const isDuplicate = ({ destination, duplicate, privateDuplicateId }: Reviewed): boolean =>
  Boolean(destination?.kind === "shared" ? duplicate : privateDuplicateId);

export function isReady(item: Reviewed): boolean {
  const { name, mime, status, skipped, destination, reuse } = item;
  if (skipped || status === "saved") return true;
  const isBusy = status === "reading" || status === "saving";
  return (
    !isBusy && mime !== "" && name.trim() !== "" && destination !== null && (reuse || !isDuplicate(item))
  );
}

/** Whether a batch may be saved. */
export const intakeReady = (items: readonly Reviewed[]): boolean =>
  items.some(({ skipped, status }) => !skipped && status !== "saved") && items.every(isReady);
