import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Meta } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { distinctTitle } from "@shared/content/readable-title";
import type { ContentPage } from "@shared/content/types";
import { hasRecordPageTemplate } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { FileText } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { RecordNotebook } from "./notebook/record-notebook";
import { ProvisionRecordPages } from "./provision-record-pages";
import { useRecordNotes } from "./use-record-notes";

interface RecordNotesProps {
  workspaceId: string;
  model: ZolModel;
  record: ZolRecord;
}

/** What the user writes about a record. It stays a page, and never changes the record. */
export function RecordNotes({ workspaceId, model, record }: RecordNotesProps) {
  const { t } = useTranslation();
  const notes = useRecordNotes(workspaceId, record);
  const { snapshot, root, preparing, awaitsNotes, failed, busy, reload, begin } = notes;
  const openPages = () => openWorkspaceSection(workspaceId, model.label ?? "", "pages");

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
      {(!root || root.trashRootId) && (
        <Meta small>
          <span>
            <FileText className="icon" />
            {snapshot && `${t(contentPrivacyLabel(snapshot.hosted))} · `}
            {t("workspaceHub.notesBoundary")}
          </span>
        </Meta>
      )}
      {failed && (
        <Notice variant="bad" action={<LinkButton onClick={reload}>{t("workspaceHub.retry")}</LinkButton>}>
          {t("workspaceHub.notesError")}
        </Notice>
      )}
      {((!snapshot && !failed) || preparing) && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {root?.trashRootId && (
        <EmptyState
          icon={FileText}
          action={<Button onClick={openPages}>{t("workspaceHub.openPages")}</Button>}
        >
          {t("zol.notesTrashed")}
        </EmptyState>
      )}
      {snapshot && root && !root.trashRootId && !preparing && (
        <RecordNotebook
          key={root.id}
          workspaceId={workspaceId}
          name={model.label ?? ""}
          snapshot={snapshot}
          root={root}
          awaitsNotes={awaitsNotes}
        />
      )}
      {snapshot && !root && (
        <>
          <EmptyState
            icon={FileText}
            title={t("workspaceHub.notesEmpty")}
            action={
              hasRecordPageTemplate(model, record.reference.entity) ? (
                <div className="mt-3">
                  <ProvisionRecordPages
                    workspaceId={workspaceId}
                    reference={record.reference}
                    created={reload}
                  />
                </div>
              ) : (
                <Button variant="primary" disabled={busy} onClick={begin}>
                  {t("zol.addNotes")}
                </Button>
              )
            }
          >
            {t("workspaceHub.recordNotesIntro")}
          </EmptyState>
          <LinkPage pages={snapshot.pages} busy={busy} onLink={notes.link} />
        </>
      )}
    </div>
  );
}

interface LinkPageProps {
  pages: ContentPage[];
  busy: boolean;
  onLink(page: ContentPage): void;
}

/** Makes a page that exists already the record's own. */
function LinkPage({ pages, busy, onLink }: LinkPageProps) {
  const { t } = useTranslation();
  const [chosenId, setChosenId] = useState("");
  const free = pages.filter(({ trashRootId, recordBinding }) => !trashRootId && !recordBinding);
  const chosen = free.find(({ id }) => id === chosenId);
  if (free.length === 0) return null;
  return (
    <Toolbar className="justify-center">
      <Select
        aria-label={t("zol.existingPage")}
        value={chosenId}
        options={[
          { value: "", label: t("zol.existingPage") },
          ...free.map((page) => ({ value: page.id, label: distinctTitle(pages, page) })),
        ]}
        onChange={setChosenId}
      />
      <Button disabled={busy || !chosen} onClick={() => chosen && onLink(chosen)}>
        {t("zol.linkPage")}
      </Button>
    </Toolbar>
  );
}
