/*
 * Shows what a draft change does, as a badge, and offers the buttons that act on it. Both parts go
 * by the change's operation: it picks the badge's text, decides whether editing is offered, and
 * makes the second button undo a removal or discard any other change. The callbacks get the order
 * together with the change.
 */
import { Badge } from "@renderer/kit/badge";
import { IconButton } from "@renderer/kit/icon-button";
import { Pencil, Undo2, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { DraftChange } from "./itinerary-days";
import type { TripArrangementsProps } from "./trip-arrangements-props";

const BADGES = {
  add: "tripDraft.added",
  remove: "tripDraft.removalProposed",
  amend: "tripDraft.changed",
} as const;

interface DraftControlsProps {
  draft: DraftChange;
  /** The item's. */
  name: string;
  view: TripArrangementsProps;
}

export function DraftBadge({ draft }: { draft: DraftChange }) {
  const { t } = useTranslation();
  // A change without an operation counts as an amendment.
  return <Badge variant="tone">{t(BADGES[draft.change.operation ?? "amend"])}</Badge>;
}

/** Edits a change of the draft, or takes it out again. */
export function DraftControls({ draft: { order, change }, name, view }: DraftControlsProps) {
  const { t } = useTranslation();
  const { disabled, canDraft, onEditDraft, onDiscardDraft } = view;
  const isLocked = disabled || !canDraft;
  const { operation } = change;
  // An addition keeps its pencil without `onEditDraft`, though disabled; an amendment then shows
  // none, and a removal has none in either case.
  const isRemoval = operation === "remove";
  return (
    <>
      {(operation === "add" || (!isRemoval && onEditDraft)) && (
        <IconButton
          icon={Pencil}
          label={t("tripOps.editDraftItem")}
          disabled={isLocked || !onEditDraft}
          onClick={() => onEditDraft?.(order, change)}
        />
      )}
      {onDiscardDraft && (
        <IconButton
          icon={isRemoval ? Undo2 : X}
          label={t(isRemoval ? "tripDraft.undoRemovalNamed" : "tripDraft.removeNamed", { name })}
          tooltip={t(isRemoval ? "tripDraft.undoRemoval" : "tripDraft.removeChange")}
          disabled={isLocked}
          onClick={() => onDiscardDraft(order, change)}
        />
      )}
    </>
  );
}
