import { fileCategoryLabel } from "@renderer/intake/file-category-label";
import { IconButton } from "@renderer/kit/icon-button";
import { Item } from "@renderer/kit/item";
import { placeOfAlike } from "@shared/content/readable-title";
import { Ellipsis, File, FileText } from "lucide-react";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import type { LibraryRow } from "./library-rows";
import { storeLabel } from "./store-choices";

export interface LibraryItemProps {
  row: LibraryRow;
  /** When it changed last. */
  day: string;
  busy: boolean;
  canWrite: boolean;
  onOpen(row: LibraryRow): void;
  onMenu(event: MouseEvent, row: LibraryRow): void;
}

/** A page or file of the library, with what tells it from others of its name. */
export function LibraryItem({ row, day, busy, canWrite, onOpen, onMenu }: LibraryItemProps) {
  const { t } = useTranslation();
  const { store } = row;
  const isPage = row.kind === "page";
  const facts = isPage
    ? [placeOfAlike(store.pages, row.content), row.content.tags.join(", ")]
    : [
        fileCategoryLabel(row.content.category, t),
        store.pages.find(({ id }) => id === row.content.subjectId)?.title,
      ];

  return (
    <Item
      icon={isPage ? FileText : File}
      title={isPage ? row.content.title : row.content.name}
      onOpen={() => onOpen(row)}
      disabled={busy || row.trashed}
      onContextMenu={(event) => onMenu(event, row)}
      actions={
        canWrite && (
          <IconButton
            icon={Ellipsis}
            size="short"
            label={t("workspacePages.pageActions")}
            disabled={busy}
            onClick={(event) => onMenu(event, row)}
          />
        )
      }
    >
      <span className="small quiet cut">
        {[storeLabel(store, t), t(isPage ? "contentLibrary.page" : "contentLibrary.file"), day, ...facts]
          .filter(Boolean)
          .join(" · ")}
      </span>
    </Item>
  );
}
