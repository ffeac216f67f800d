/*
 * Draws one page of documents filed on records, followed by the files filed on pages, and the
 * controls to step through the documents. It keeps no state: the page number, the rows and the
 * failure come from the parent, and clicks go back to it through callbacks. The page number counts
 * from zero here, while the stepping controls work with offsets, so it is converted both ways.
 */
import { fileCategoryLabel } from "@renderer/intake/file-category-label";
import { EmptyState } from "@renderer/kit/empty-state";
import { Item, Items } from "@renderer/kit/item";
import { PageSteps } from "@renderer/records/page-steps";
import { readablePageTitle } from "@shared/content/readable-title";
import type { PageFile } from "@shared/intake/channels";
import type { ZolDocument } from "@shared/records/zol-record";
import { File, FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DOCUMENTS_PER_PAGE } from "./use-intake-files";

interface SharedFilesProps {
  documents: ZolDocument[];
  total: number;
  /**
   * Drawn in full below the documents, whichever page is shown. Their excerpts don't depend on
   * `searched`.
   */
  pageFiles: PageFile[];
  failed: boolean;
  /** Then each document tells where its text fits. */
  searched: boolean;
  emptyText: string;
  page: number;
  onPage(page: number): void;
  onOpenDocument(document: ZolDocument): void;
  onOpenFile(file: PageFile): void;
}

/**
 * Gives a falsy value for a document without an owner, which the row then leaves out along with
 * its dot. A missing title is passed on as "", together with the owner's reference.
 */
const ownerTitle = ({ owner }: ZolDocument) =>
  owner && readablePageTitle({ title: owner.title ?? "", recordBinding: owner.reference });

/** The documents filed on records, then the files filed on pages. */
export function SharedFiles({
  documents,
  total,
  pageFiles,
  failed,
  searched,
  emptyText,
  page,
  onPage,
  onOpenDocument,
  onOpenFile,
}: SharedFilesProps) {
  const { t } = useTranslation();
  // With ten documents to a page and 45 in total, page 4 has the offset 40 and the range reads
  // 41–45, because the end is capped at the total. Stepping back to the offset 30 gives 30 / 10,
  // page 3.
  const offset = page * DOCUMENTS_PER_PAGE;
  // A failed read doesn't count as empty, since the missing rows then say nothing about what is
  // stored.
  const isEmpty = documents.length === 0 && pageFiles.length === 0 && !failed;
  return (
    <>
      {isEmpty && <EmptyState icon={File}>{emptyText}</EmptyState>}
      <Items>
        {documents.map((document) => (
          <Item
            key={document.reference.recordId}
            icon={FileText}
            title={document.name}
            onOpen={() => onOpenDocument(document)}
          >
            <span className="small quiet cut">
              {[document.category && fileCategoryLabel(document.category, t), ownerTitle(document)]
                .filter(Boolean)
                .join(" · ")}
            </span>
            {searched && document.excerpt && (
              <span className="small soft line-clamp-2">{document.excerpt}</span>
            )}
            {document.indexState === "failed" && (
              <span className="small text-warn">{t("intake.indexFailed")}</span>
            )}
          </Item>
        ))}
        {pageFiles.map((file) => (
          <Item key={file.id} icon={File} title={file.name} onOpen={() => onOpenFile(file)}>
            {file.place && <span className="small quiet cut">{file.place}</span>}
            {file.excerpt && <span className="small soft line-clamp-2">{file.excerpt}</span>}
          </Item>
        ))}
      </Items>
      <PageSteps
        offset={offset}
        limit={DOCUMENTS_PER_PAGE}
        total={total}
        setOffset={(next) => onPage(next / DOCUMENTS_PER_PAGE)}
      >
        <span className="small quiet">
          {offset + 1}–{Math.min(total, offset + DOCUMENTS_PER_PAGE)} / {total}
        </span>
      </PageSteps>
    </>
  );
}
