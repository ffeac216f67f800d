import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { type ContextMenuItem, useContextMenu } from "@renderer/kit/context-menu";
import {
  ArrowRight,
  CopyPlus,
  FolderInput,
  type LucideIcon,
  Pencil,
  SquareArrowOutUpRight,
  Trash2,
  Undo2,
} from "lucide-react";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import type { LibraryDialog } from "./library-dialogs";
import type { FileRow, LibraryRow, PageRow } from "./library-rows";
import { openContentPage } from "./open-content-page";
import { restorePage, trashPage } from "./page-trash";
import { storeLabel } from "./store-choices";
import type { Library } from "./use-library";

interface RowActions {
  canWrite: boolean;
  change: Library["change"];
  open(row: LibraryRow): void;
  openDialog(dialog: LibraryDialog): void;
}

/** What can be done with a page or file of the library. */
export function useRowMenu({ canWrite, change, open, openDialog }: RowActions) {
  const { t } = useTranslation();
  const { show, ContextMenuComponent } = useContextMenu();

  const item = (id: string, label: string, icon: LucideIcon, action: () => unknown): ContextMenuItem => ({
    id,
    label,
    icon,
    action,
  });

  function pageItems(row: PageRow): ContextMenuItem[] {
    const { store, content: page } = row;
    const name = storeLabel(store, t);
    const { recordBinding } = page;
    return [
      recordBinding
        ? item("rename", t("workspacePages.nameFromRecord"), Pencil, () =>
            openWorkspaceRecord(store.id, name, recordBinding),
          )
        : item("rename", t("workspacePages.rename"), Pencil, () =>
            openContentPage(store.id, name, page.id, "rename"),
          ),
      item("move", t("workspacePages.movePage"), ArrowRight, () =>
        openContentPage(store.id, name, page.id, "move"),
      ),
      ...(page.isTemplate
        ? [
            item("template", t("contentLibrary.createFromTemplate"), CopyPlus, () =>
              openDialog({ kind: "template", row }),
            ),
          ]
        : []),
      item("trash", t("workspacePages.moveToTrash"), Trash2, () => change(() => trashPage(row))),
    ];
  }

  function fileItems(row: FileRow): ContextMenuItem[] {
    return [
      item("place", t("travelPages.organizeFile"), FolderInput, () => openDialog({ kind: "organize", row })),
      item("rename", t("workspacePages.rename"), Pencil, () => openDialog({ kind: "rename", row })),
      item("trash", t("workspacePages.moveToTrash"), Trash2, () => changeFile(row, "trash-file")),
    ];
  }

  const changeFile = ({ store, content }: FileRow, type: "trash-file" | "restore-file") =>
    change(() =>
      oruDesktop.content.command(store.id, { type, id: content.id, expectedRevision: content.revision }),
    );

  function itemsFor(row: LibraryRow): ContextMenuItem[] {
    const isPage = row.kind === "page";
    if (canWrite && row.trashed) {
      return [
        isPage
          ? item("trash", t("workspacePages.restorePage"), Undo2, () => change(() => restorePage(row)))
          : item("trash", t("contentLibrary.restoreFile"), Undo2, () => changeFile(row, "restore-file")),
      ];
    }
    const label = t(isPage ? "contentLibrary.openPage" : "contentLibrary.filePreview");
    const opening = item("open", label, SquareArrowOutUpRight, () => open(row));
    if (!canWrite) return [opening];
    return [opening, ...(isPage ? pageItems(row) : fileItems(row))];
  }

  return {
    showMenu: (event: MouseEvent, row: LibraryRow) => show(event, itemsFor(row)),
    rowMenu: ContextMenuComponent,
  };
}
