/*
 * Draws a searchable list of the placed files of a workspace, or of one page and its subpages. The
 * rows are filtered anew on each render from the snapshot, the typed query and the chosen
 * category, so a fresh snapshot needs no syncing here. A row's callbacks put its item into local
 * state, which opens the preview or the organizer after the list. Once the organizer has saved,
 * the store is read again through `run`. A file that isn't ready gets a conflict panel right under
 * its row, but only for a user who can write.
 */
import { fileCategoryChoices } from "@renderer/intake/file-category-label";
import { launchIntake } from "@renderer/intake/launch-intake";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Field } from "@renderer/kit/field";
import { Items } from "@renderer/kit/item";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import type { FileCategory } from "@shared/content/content-model";
import { pageFiles } from "@shared/content/page-files";
import type { ContentItem } from "@shared/content/types";
import { matchesTokens } from "@shared/util/token-search";
import { File, Search } from "lucide-react";
import { Fragment, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";
import { ContentFileOrganizer } from "./content-file-organizer";
import { ContentFilePreview } from "./content-file-preview";
import { DocumentRow } from "./document-row";
import { FileConflict } from "./file-conflict";

interface DocumentListProps extends ContentProps {
  /** Only the files of this page and its subpages. */
  pageId?: string;
}

/** The files that have their place in the workspace, or on one page. */
export function DocumentList({ pageId, ...content }: DocumentListProps) {
  const { t, i18n } = useTranslation();
  // `content` stays whole beside these four, because the rows and conflict panels get it spread
  // into their own props.
  const { snapshot, busy, canWrite, run } = content;
  const { workspaceId } = snapshot;
  const [query, setQuery] = useState("");
  // The empty string stands for all categories and switches that part of the filter off.
  const [category, setCategory] = useState<FileCategory | "">("");
  // Holds the item as it was when clicked, not its ID, so the preview neither follows later
  // snapshots nor closes when the filter hides the row.
  const [previewed, setPreviewed] = useState<ContentItem | null>(null);
  const [organized, setOrganized] = useState<ContentItem | null>(null);

  // An item must pass all four tests. With `category` at "", `!category` is true and lets items of
  // each category through; with one chosen, only an equal `item.category` passes. The query is
  // matched against the name alone, not the path or the text.
  const files = (pageId ? pageFiles(snapshot, pageId) : snapshot.items).filter(
    (item) =>
      !item.trashed &&
      item.state === "placed" &&
      matchesTokens(query, [item.name]) &&
      (!category || item.category === category),
  );

  // Each item can give two list entries, its row and its conflict panel, so the key sits on a
  // Fragment around both. The panel is wrapped in an `li` of its own to stand beside the row. The
  // empty text depends on the cause: with a query or category set it says that nothing was found,
  // otherwise that there are no documents.
  return (
    <>
      <p className="small quiet mb-2">{t("zol.localFiles")}</p>
      <Toolbar>
        <Field
          type="search"
          icon={Search}
          aria-label={t("workspaceContent.search")}
          placeholder={t("workspaceContent.search")}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <Select<FileCategory | "">
          aria-label={t("travelPages.fileCategory")}
          value={category}
          options={[{ value: "", label: t("travelPages.allCategories") }, ...fileCategoryChoices(t)]}
          onChange={setCategory}
        />
        {canWrite && (
          <Button className="end" disabled={busy} onClick={() => launchIntake(workspaceId, pageId)}>
            {t("workspaceContent.import")}
          </Button>
        )}
      </Toolbar>
      {pageId && <p className="small quiet mt-2">{t("travelPages.pageFilesDescription")}</p>}
      {files.length === 0 ? (
        <EmptyState icon={File}>
          {t(query || category ? "workspaceContent.noResults" : "workspaceContent.emptyDocuments")}
        </EmptyState>
      ) : (
        <Items className="mt-2">
          {files.map((item) => (
            <Fragment key={item.id}>
              <DocumentRow
                {...content}
                item={item}
                day={localTime(item.updatedAt, i18n.language, { dateStyle: "medium" })}
                onPreview={() => setPreviewed(item)}
                onOrganize={() => setOrganized(item)}
              />
              {canWrite && item.fileState !== "ready" && (
                <li className="px-2">
                  <FileConflict
                    {...content}
                    id={item.id}
                    revision={item.revision}
                    asset={item.kind === "asset"}
                  />
                </li>
              )}
            </Fragment>
          ))}
        </Items>
      )}
      {previewed && (
        <ContentFilePreview workspaceId={workspaceId} item={previewed} onClose={() => setPreviewed(null)} />
      )}
      {organized && (
        <ContentFileOrganizer
          workspaceId={workspaceId}
          item={organized}
          onClose={() => setOrganized(null)}
          onSaved={() => void run(() => oruDesktop.content.get(workspaceId))}
        />
      )}
    </>
  );
}
