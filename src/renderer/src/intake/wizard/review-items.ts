import type { FileCategory } from "@shared/content/content-model";
import { linkedTitle } from "@shared/content/readable-title";
import type { TextKey } from "@shared/i18n/translate";
import {
  type IntakeDestination,
  type IntakeItemEdit,
  type RecordDestination,
  validFileName,
} from "@shared/intake/file-intake";
import type { IntakeBatch, IntakeItem, IntakeStatus } from "@shared/intake/intake-batch";
import { intakeReady, isDuplicate, isLocked, isReady } from "@shared/intake/item-rules";

const MAX_LINKS = 10;

/** The documents after which a trip's bookings or money may have to change. */
const CATEGORIES_WITH_UPDATES: FileCategory[] = ["confirmation", "contract", "invoice", "receipt", "quote"];

export type ItemPatch = Partial<Omit<IntakeItemEdit, "id"> & Pick<IntakeItem, "isApart">>;

/** The user's decisions as the host takes them. A document needs a name, also one that is skipped. */
export const editsOf = (items: readonly IntakeItem[]): IntakeItemEdit[] =>
  items.map(({ id, name, originalName, category, destination, links, skipped, reuse }) => {
    const validName = validFileName(name) ? name : originalName;
    return { id, name: validName, category, destination, links, skipped, reuse };
  });

/**
 * The attachments that stand where a mail stood go along with it. Those with a place of their own stay there, also when the
 * mail only passes by, as it does while the arrow keys go through the list.
 */
export function patchItem(batch: IntakeBatch, id: string, patch: ItemPatch): IntakeBatch {
  const { destination } = patch;
  const left = placeOf(batch.items.find((item) => item.id === id));
  const isAttached = (item: IntakeItem) => destination !== undefined && item.parentId === id;
  const items = batch.items.map((item) => {
    if (item.id === id) return { ...item, ...patch };
    return isAttached(item) && placeOf(item) !== left ? { ...item, isApart: true } : item;
  });
  return items
    .filter((item) => isAttached(item) && !item.isApart && !isLocked(item))
    .reduce((moved, item) => patchItem(moved, item.id, moveTo(item, destination ?? null)), {
      ...batch,
      items,
    });
}

/** The equal document was found in the old place, and no link leads to the new one. */
export const moveTo = ({ links }: IntakeItem, destination: IntakeDestination | null): ItemPatch => ({
  destination,
  isApart: false,
  reuse: false,
  links: links.filter((link) => !destination || destinationKey(link) !== destinationKey(destination)),
});

/** A batch as it stands now, with the decisions in `shown` that the host doesn't know yet. */
export function withUnsentEdits(fresh: IntakeBatch, shown: IntakeBatch): IntakeBatch {
  if (fresh.active) return fresh;
  const edits = new Map(editsOf(shown.items).map((edit) => [edit.id, edit]));
  const items = fresh.items.map((item) => (isLocked(item) ? item : { ...item, ...edits.get(item.id) }));
  return { ...fresh, ai: shown.ai, items };
}

export const canSave = ({ active, paused, items }: IntakeBatch): boolean =>
  !active && !paused && intakeReady(items);

/** What keeps a batch from being saved: the names of its documents that the user has to mend or to skip. */
export function obstaclesTo({ active, paused, items }: IntakeBatch): { text: TextKey; files: string }[] {
  const unready = active || paused ? [] : items.filter((item) => !isReady(item));
  const filesOf = (documents: IntakeItem[]) =>
    documents.map(({ name, originalName }) => name.trim() || originalName).join(", ");
  const obstacles = [
    { text: "intake.skipFirst", files: filesOf(unready.filter(({ mime }) => !mime)) },
    { text: "intake.completeFirst", files: filesOf(unready.filter(({ mime }) => mime)) },
  ] as const;
  return obstacles.filter(({ files }) => files);
}

/** What the user reads about a document; the status of its work goes first. */
export function statusText(item: IntakeItem): TextKey {
  if (item.skipped) return "intake.skipped";
  const work: Partial<Record<IntakeStatus, TextKey>> = {
    saved: "intake.saved",
    reading: "intake.extracting",
    saving: "intake.saving",
    failed: "intake.failed",
  };
  const isReady = item.destination && item.mime && (item.reuse || !isDuplicate(item));
  return work[item.status] ?? (isReady ? "intake.ready" : "intake.attention");
}

export function problemText({ error, extraction }: IntakeItem): TextKey | undefined {
  if (!error) return undefined;
  if (error === "ai-unavailable") return "intake.aiUnavailable";
  if (error === "full") return "workspaceContent.errors.full";
  if (error === "invalid-file") return "intake.unsupported";
  return extraction === "failed" ? "intake.unreadable" : "intake.retry";
}

export const countItems = (items: readonly IntakeItem[]) => ({
  saved: items.filter(({ status }) => status === "saved").length,
  skipped: items.filter(({ skipped }) => skipped).length,
  failed: items.filter(({ status, skipped }) => status === "failed" && !skipped).length,
});

export const mayLeadToUpdates = ({ category }: IntakeItem): boolean =>
  CATEGORIES_WITH_UPDATES.includes(category);

/** Two destinations are one place when their keys are equal. */
export const destinationKey = (destination: IntakeDestination): string =>
  destination.kind === "shared"
    ? `shared:${destination.reference.entity}:${destination.reference.recordId}`
    : `${destination.kind}:${destination.pageId}`;

const placeOf = (item: IntakeItem | undefined): string | null =>
  item?.destination ? destinationKey(item.destination) : null;

/** A record that the search found is named with all that it belongs to, where the same words come again. */
export const destinationTitle = (destination: IntakeDestination): string =>
  destination.kind === "shared"
    ? [...new Set(linkedTitle(destination).split(" · "))].join(" · ")
    : destination.title;

/** What was found, and all that was chosen before, so that it can be chosen again whatever the search finds. */
export function destinationOptions(
  found: readonly IntakeDestination[],
  items: readonly IntakeItem[],
): IntakeDestination[] {
  const chosen = items.flatMap(({ destination, links }) => [...(destination ? [destination] : []), ...links]);
  const options = new Map<string, IntakeDestination>();
  for (const option of [...found, ...chosen]) {
    const key = destinationKey(option);
    if (!options.has(key)) options.set(key, option);
  }
  return [...options.values()];
}

/** The records that a document can be linked to besides the one that it is filed on. */
export const linkOptions = (
  options: readonly IntakeDestination[],
  filedOn: RecordDestination,
): RecordDestination[] =>
  options.filter(
    (option): option is RecordDestination =>
      option.kind === "shared" && destinationKey(option) !== destinationKey(filedOn),
  );

export const chosenLinks = (options: readonly IntakeDestination[], keys: readonly string[]) =>
  options.filter((option) => keys.includes(destinationKey(option))).slice(0, MAX_LINKS);
