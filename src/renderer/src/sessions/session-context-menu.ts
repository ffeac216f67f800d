import { type ContextMenuItem, menuDivider } from "@renderer/kit/context-menu";
import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";
import type { SessionListEntry } from "@shared/sessions/types";
import { Archive, ArchiveRestore, MessageSquare, Pencil, Trash2, Workflow } from "lucide-react";
import { getSessionTitle } from "./session-title";

interface SessionMenuActions {
  onOpen(session: SessionListEntry): void;
  onRuns?(session: SessionListEntry): void;
  onArchive(sessionId: string): void;
  onUnarchive(sessionId: string): void;
  onRename?(session: SessionListEntry): void;
  onDelete(session: SessionListEntry): void;
}

function confirmDeletion({ name, sessionId, preview }: SessionListEntry): Promise<boolean> {
  return useAppStore.getState().requestConfirm({
    title: t("contextMenu.deleteSessionConfirmTitle"),
    message: t("contextMenu.deleteSessionConfirmMessage", {
      name: getSessionTitle(name, sessionId, preview),
    }),
    confirmLabel: t("common.delete"),
    danger: true,
  });
}

export function buildSessionContextMenu(
  session: SessionListEntry,
  isArchived: boolean,
  actions: SessionMenuActions,
): ContextMenuItem[] {
  const { onOpen, onRuns, onArchive, onUnarchive, onRename, onDelete } = actions;
  const items: (ContextMenuItem | undefined)[] = [
    {
      id: "session-open",
      label: t("contextMenu.openSession"),
      icon: MessageSquare,
      action: () => onOpen(session),
    },
    onRuns && {
      id: "session-runs",
      label: t("contextMenu.workflowRuns"),
      icon: Workflow,
      action: () => onRuns(session),
    },
    menuDivider("divider-session-1"),
    isArchived
      ? {
          id: "session-unarchive",
          label: t("contextMenu.unarchive"),
          icon: ArchiveRestore,
          action: () => onUnarchive(session.sessionId),
        }
      : {
          id: "session-archive",
          label: t("contextMenu.archive"),
          icon: Archive,
          action: () => onArchive(session.sessionId),
        },
    onRename && {
      id: "session-rename",
      label: t("contextMenu.rename"),
      icon: Pencil,
      action: () => onRename(session),
    },
    {
      id: "session-delete",
      label: t("contextMenu.deleteSessionLabel"),
      icon: Trash2,
      action: async () => (await confirmDeletion(session)) && onDelete(session),
    },
  ];
  return items.filter((item) => item !== undefined);
}
