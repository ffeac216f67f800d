/*
 * Draws the bar that ends a plan's editing: discard on the left, save and accept on the right. The
 * working copy and the name still being typed together tell whether something is unsaved, and that
 * decides which button can be pressed. Saving needs unsaved input without a fault, while accepting
 * needs none unsaved and a saved draft. So edits have to be saved before they can be accepted, and
 * the primary look moves from the one button to the other.
 */
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { askDiscard } from "@renderer/records/ask-discard";
import { KeptHere } from "@renderer/records/kept-here";
import { useTranslation } from "react-i18next";
import { dateFault } from "./trip-document";
import { isEdited, type WorkingPlan } from "./working-copies";

interface PlanFooterProps {
  working: WorkingPlan;
  canWrite: boolean;
  canDiscard: boolean;
  /** The plan as saved waits for being accepted. */
  hasDraft: boolean;
  onSave(): void;
  onAccept(): void;
}

/** What becomes of the edits and of the draft. */
export function PlanFooter({ working, canWrite, canDiscard, hasDraft, onSave, onAccept }: PlanFooterProps) {
  const { t } = useTranslation();
  const { copy, draftFailed, newName } = working;
  // Whoever is typed is saved with the edits.
  const isUnsaved = isEdited(copy) || newName.trim() !== "";
  const { document } = copy;
  // One fault is told at a time, the missing name first: a title of only spaces gives
  // `nameMissing` even if the dates are wrong too.
  const fault = document.title.trim() === "" ? "familyTravel.nameMissing" : dateFault(document);
  return (
    <Toolbar pinned>
      <div className="lineup flex-1 basis-0">
        {isUnsaved && (
          <>
            <Button
              variant="bare"
              className="-ml-3"
              disabled={!canDiscard}
              onClick={() => askDiscard(working.discard)}
            >
              {t("workspaceContent.discardDraft")}
            </Button>
            <KeptHere failed={draftFailed} />
          </>
        )}
      </div>
      <div className="lineup">
        {fault && <span className="small quiet">{t(fault)}</span>}
        <Button
          variant={isUnsaved ? "primary" : undefined}
          disabled={!canWrite || !isUnsaved || fault !== undefined}
          onClick={onSave}
        >
          {t("familyTravel.saveDraft")}
        </Button>
        <Button
          variant={isUnsaved ? undefined : "primary"}
          disabled={!canWrite || isUnsaved || !hasDraft}
          onClick={onAccept}
        >
          {t("familyTravel.reviewAccept")}
        </Button>
      </div>
    </Toolbar>
  );
}
