/*
 * Offers the buttons that edit a record or end and restore its relationship, and opens one dialog
 * for all three actions. What the dialog works on is fixed on opening, and the answer of a save is
 * held until the parent hands down a changed record. Without `entity.editing` no button appears,
 * and the one for the relationship also needs `retire`.
 */
import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { zolIdentity } from "@shared/content/workspace-references";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { Pencil } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { type EditAction, RecordEditDialog } from "./record-edit-dialog";

/**
 * Joins identity and revision, so two objects read at different times count as the same version,
 * while a new revision or another record does not.
 */
const versionOf = ({ reference, revision }: ZolRecord) => `${zolIdentity(reference)} ${revision}`;

interface RecordEditControlsProps {
  workspaceId: string;
  entity: ZolEntity;
  record: ZolRecord;
  /** Editing is an icon without words. */
  compact?: boolean;
  label?: string;
}

/** Edits a record, and ends or restores a relationship, where the model allows it. */
export function RecordEditControls({
  workspaceId,
  entity,
  record,
  compact = false,
  label,
}: RecordEditControlsProps) {
  const { t } = useTranslation();
  // Holds entity and record as they were on opening, so a record read anew meanwhile does not
  // change under the open dialog.
  const [opened, setOpened] = useState<{ entity: ZolEntity; record: ZolRecord; action: EditAction } | null>(
    null,
  );
  // Pairs the answer with the record it followed. If the prop is at revision 4 and the save
  // answers with 5, the answer is shown while the prop stays at 4; as soon as the prop has any
  // other version, the prop counts again.
  const [saved, setSaved] = useState<{ after: ZolRecord; record: ZolRecord } | null>(null);
  // Until the page has read it anew, the record is what the save has answered.
  const latest = saved && versionOf(saved.after) === versionOf(record) ? saved.record : record;
  // Takes `latest` and not the prop, so a second edit straight after a save starts from the saved
  // revision.
  const open = (action: EditAction) => setOpened({ entity, record: latest, action });
  const editLabel = label ?? t("workspaceOps.edit");
  // Read from `latest` too, so the button changes between removing and restoring as soon as the
  // save has answered.
  const isRemoved = latest.values.relationship_state === "removed";

  return (
    <>
      {entity.editing && compact && (
        <IconButton icon={Pencil} label={editLabel} onClick={() => open("update")} />
      )}
      {entity.editing && !compact && (
        <Button icon={Pencil} onClick={() => open("update")}>
          {editLabel}
        </Button>
      )}
      {entity.editing?.retire && (
        <Button variant="bare" onClick={() => open(isRemoved ? "restore" : "remove")}>
          {t(isRemoved ? "workspaceOps.restoreLink" : "workspaceOps.removeLink")}
        </Button>
      )}
      {opened && (
        <RecordEditDialog
          workspaceId={workspaceId}
          {...opened}
          onSaved={(answer) => setSaved({ after: record, record: answer })}
          close={() => setOpened(null)}
        />
      )}
    </>
  );
}
