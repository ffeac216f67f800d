import { IconButton } from "@renderer/kit/icon-button";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { Archive, ArchiveRestore, EllipsisVertical, Trash2, Workflow } from "lucide-react";
import { type Ref, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

interface SessionActionsProps {
  /** The button's. */
  ref: Ref<HTMLButtonElement>;
  isArchived: boolean;
  onRuns(): void;
  onToggleArchived(): void;
  onDelete(): void;
}

/** The menu at the end of a session's row. It closes when its row moves. */
export function SessionActions({ ref, isArchived, onRuns, onToggleArchived, onDelete }: SessionActionsProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);

  useEffect(() => {
    if (!open) return;
    const listening = new AbortController();
    for (const name of ["scroll", "resize"])
      window.addEventListener(name, () => setOpen(false), { capture: true, signal: listening.signal });
    return () => listening.abort();
  }, [open]);

  const trigger = (
    <IconButton
      ref={ref}
      icon={EllipsisVertical}
      size="short"
      label={t("sessions.sessionActions.ariaLabel")}
      tooltip={t("sessions.sessionActions.title")}
    />
  );
  return (
    <Menu trigger={trigger} align="end" open={open} onOpenChange={setOpen}>
      <MenuItem icon={Workflow} label={t("common.workflowRuns")} onSelect={onRuns} />
      <MenuItem
        icon={isArchived ? ArchiveRestore : Archive}
        label={t(isArchived ? "contextMenu.unarchive" : "contextMenu.archive")}
        onSelect={onToggleArchived}
      />
      <MenuItem danger icon={Trash2} label={t("sessions.deleteEllipsis")} onSelect={onDelete} />
    </Menu>
  );
}
