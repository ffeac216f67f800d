/*
 * Shows one shared document in a dialog, from the moment a list entry is opened. The title comes
 * from that entry at once, while useSharedDocument supplies the full document by record id; until
 * then the body shows waiting or an error. With the document there, DocumentView offers the
 * original, links to its records, the text and the filing history, and hands reindexing and
 * navigation back through callbacks.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button, LinkButton } from "@renderer/kit/button";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { StoredText } from "@renderer/kit/stored-text";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { SaveOriginalButton } from "@renderer/records/save-original-button";
import { readablePageTitle } from "@shared/content/readable-title";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolDocument } from "@shared/records/zol-record";
import { Link } from "lucide-react";
import { useTranslation } from "react-i18next";
import { FilingHistory } from "./filing-history";
import { useSharedDocument } from "./use-shared-document";

interface SharedDocumentPreviewProps {
  workspaceId: string;
  /** The document as a list shows it. */
  file: Pick<ZolDocument, "reference" | "name">;
  close(): void;
}

/** One document among the records: its original, its text, and where it is filed. */
export function SharedDocumentPreview({ workspaceId, file, close }: SharedDocumentPreviewProps) {
  const { t } = useTranslation();
  const { document, failed, reindex } = useSharedDocument(workspaceId, file.reference.recordId);

  // Closes the preview before navigating, so that the dialog doesn't stay above the record it
  // leads to. The navigation isn't awaited.
  function openRecord(reference: ZolReference) {
    close();
    void openWorkspaceRecord(workspaceId, "", reference);
  }

  function body() {
    // Failure is tested before absence: a failed load without a document would otherwise wait
    // forever.
    if (failed) return <Notice variant="bad">{t("intake.error")}</Notice>;
    if (!document) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
    // DocumentView is mounted only with a document, so it needs no loading case of its own.
    return <DocumentView {...{ workspaceId, document, reindex, openRecord }} />;
  }

  return (
    <LongDialog title={file.name} closeLabel={t("workspaceContent.close")} onClose={close}>
      {body()}
    </LongDialog>
  );
}

interface DocumentViewProps {
  workspaceId: string;
  document: ZolDocument;
  reindex(): void;
  openRecord(reference: ZolReference): void;
}

function DocumentView({ workspaceId, document, reindex, openRecord }: DocumentViewProps) {
  const { t, i18n } = useTranslation();
  const { reference, indexState, originalName, size, owner, links, text, audit } = document;
  // The loose comparison drops null as well as undefined. Without an owner and with two links, two
  // buttons remain; with nothing left, the toolbar is omitted.
  const records = [owner, ...links].filter((record) => record != null);
  return (
    <div className="grid gap-4">
      {indexState !== "ready" && (
        <Notice variant="warn" action={<LinkButton onClick={reindex}>{t("intake.retryIndex")}</LinkButton>}>
          {t("intake.indexFailed")}
        </Notice>
      )}
      <Toolbar>
        <SaveOriginalButton workspaceId={workspaceId} reference={reference} />
        <span className="small quiet">
          {originalName} · {new Intl.NumberFormat(i18n.language).format(size ?? 0)} B
        </span>
      </Toolbar>
      {records.length > 0 && (
        <Toolbar>
          {records.map((record) => (
            <Button
              key={`${record.reference.entity} ${record.reference.recordId}`}
              size="short"
              icon={Link}
              onClick={() => openRecord(record.reference)}
            >
              {readablePageTitle({ title: record.title ?? "", recordBinding: record.reference })}
            </Button>
          ))}
        </Toolbar>
      )}
      {text ? <StoredText tall>{text}</StoredText> : <p className="quiet">{t("intake.noText")}</p>}
      <FilingHistory audit={audit} />
    </div>
  );
}
