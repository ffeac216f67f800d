/*
 * Draws one file as a list entry that opens its preview on click, with buttons to organize it and
 * to show it in its folder. A quiet line under the name tells where the file belongs, or its
 * revision and date when it belongs to nothing, followed by its category. Preview and organizing
 * are left to the parent through callbacks, while the folder button makes its call itself through
 * `run`.
 */
import { fileCategoryLabel } from "@renderer/intake/file-category-label";
import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { Item } from "@renderer/kit/item";
import type { ContentItem, ContentSnapshot } from "@shared/content/types";
import { FileText, FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";

interface DocumentRowProps extends Pick<ContentProps, "snapshot" | "busy" | "canWrite" | "run"> {
  item: ContentItem;
  /** When it changed last. */
  day: string;
  onPreview(): void;
  onOrganize(): void;
}

/**
 * Looks among the pages first, then the bookings. An ID found in neither gives "", which the row
 * leaves out of its line.
 */
const ownerName = ({ pages, bookings }: ContentSnapshot, id: string): string =>
  pages.find((page) => page.id === id)?.title ?? bookings.find((booking) => booking.id === id)?.name ?? "";

export function DocumentRow({
  snapshot,
  busy,
  canWrite,
  run,
  item,
  day,
  onPreview,
  onOrganize,
}: DocumentRowProps) {
  const { t } = useTranslation();
  const { id, name, subjectId, revision, path, category } = item;
  // With an owner the revision and date aren't shown at all, even if the owner's name turns out
  // empty. In that case the line holds just the category, since `filter(Boolean)` drops the empty
  // part together with its dot.
  const place = subjectId
    ? ownerName(snapshot, subjectId)
    : t("workspaceContent.fileMetadata", { revision, date: day });

  // Organizing needs write access, but showing the folder doesn't. `busy` disables both buttons
  // and leaves the preview open to use.
  return (
    <Item
      icon={FileText}
      title={name}
      onOpen={onPreview}
      actions={
        <>
          {canWrite && (
            <Button variant="bare" size="short" disabled={busy} onClick={onOrganize}>
              {t("travelPages.organizeFile")}
            </Button>
          )}
          <IconButton
            icon={FolderOpen}
            size="short"
            label={t("workspaceContent.showInFolder")}
            disabled={busy}
            onClick={() => run(() => oruDesktop.content.open(snapshot.workspaceId, id))}
          />
        </>
      }
    >
      <span className="small quiet cut" data-tooltip={path}>
        {[place, fileCategoryLabel(category, t)].filter(Boolean).join(" · ")}
      </span>
    </Item>
  );
}
