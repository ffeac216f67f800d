import { openWorkspacePage, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { PageAction } from "@renderer/navigation/navigation-target";
import { WorkspaceContentPanel } from "@renderer/pages/workspace-content-panel";
import { localTime } from "@renderer/util/local-time";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import type { ContentItem, ContentPage, ContentSnapshot } from "@shared/content/types";
import { ArrowLeft, File, FileText } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CreateMenu, TemplateForm } from "./create-controls";
import type { SectionTemplate } from "./create-document";
import { notebookContents } from "./notebook-contents";
import { useNotebookActions } from "./use-notebook-actions";

interface RecordNotebookProps {
  workspaceId: string;
  /** The workspace's. */
  name: string;
  snapshot: ContentSnapshot;
  /** The record's page. */
  root: ContentPage;
  /** The page of a trip's notes is still to be made. */
  awaitsNotes?: boolean;
}

/** What is written and kept about a record. A trip opens on the advisor's notes. */
export function RecordNotebook({ workspaceId, name, snapshot, root, awaitsNotes }: RecordNotebookProps) {
  const { t } = useTranslation();
  const [{ id: selectedId, action }, open] = useState<{ id: string | null; action?: PageAction }>({
    id: null,
  });
  const [template, setTemplate] = useState<SectionTemplate | null>(null);
  const contents = notebookContents(snapshot, root, selectedId, t);
  const { isTrip, notes, active, isUntouched, documents, files, ownIds } = contents;
  // From a page that is moved elsewhere or to the trash, back to the notes and the lists below them.
  if (snapshot.pages.some(({ id }) => id === selectedId && !ownIds.has(id))) open({ id: null });
  const { busy, error, create, addFile, openFile } = useNotebookActions(snapshot, root, (id, { kind }) => {
    // Whoever asked for a note goes on with its name.
    open(kind === "note" ? { id, action: "rename" } : { id });
    setTemplate(null);
  });
  const openPage = (pageId: string) => void openWorkspacePage(workspaceId, name, pageId);

  function openInPages() {
    // The user may have moved on inside the editor.
    const { displayed } = useContentNavigation.getState();
    const isOwn = displayed?.workspaceId === workspaceId && ownIds.has(displayed.pageId);
    openPage(isOwn ? displayed.pageId : (active ?? root).id);
  }

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
      <Toolbar>
        {active && active.id !== notes?.id ? (
          <Button variant="bare" className="-ml-3" icon={ArrowLeft} onClick={() => open({ id: null })}>
            {t("recordNotebook.backToNotes")}
          </Button>
        ) : (
          <h2 className="title">
            {t(isTrip ? "recordNotebook.advisorNotes" : "recordNotebook.clientNotes")}
          </h2>
        )}
        <span className="small quiet">{t(contentPrivacyLabel(snapshot.hosted))}</span>
        <Toolbar className="end">
          {active && (
            <Button variant="bare" onClick={openInPages}>
              {t("recordNotebook.openPages")}
            </Button>
          )}
          <CreateMenu
            isTrip={isTrip}
            busy={busy}
            create={create}
            chooseTemplate={() => setTemplate("decisions")}
          />
        </Toolbar>
      </Toolbar>
      {isTrip && selectedId === null && (
        <p className="soft">
          {t("recordNotebook.notesPurpose")}{" "}
          <LinkButton
            onClick={() =>
              root.recordBinding && openWorkspaceRecord(workspaceId, name, root.recordBinding, "overview")
            }
          >
            {t("recordNotebook.sharedBrief")}
          </LinkButton>
        </p>
      )}
      {error && <Notice variant="bad">{t(error, { total: snapshot.pages.length })}</Notice>}
      {template && (
        <TemplateForm
          template={template}
          busy={busy}
          choose={setTemplate}
          create={() => create({ kind: "template", template })}
          close={() => setTemplate(null)}
        />
      )}
      {isUntouched && (
        <EmptyState
          icon={FileText}
          action={
            <Button disabled={busy} onClick={() => create({ kind: "note" })}>
              {t("recordNotebook.writeNote")}
            </Button>
          }
        >
          {t("recordNotebook.emptyClientNotes")}
        </EmptyState>
      )}
      {!isUntouched && active && (
        <WorkspaceContentPanel key={active.id} embedded pageId={active.id} action={action} />
      )}
      {!active && awaitsNotes && <p className="soft">{t("recordNotebook.notesLater")}</p>}
      {!active && !awaitsNotes && (
        <p className="soft">
          {t("recordNotebook.notesRecovery")}{" "}
          <LinkButton onClick={() => openPage(root.id)}>{t("recordNotebook.openPages")}</LinkButton>
        </p>
      )}
      {selectedId === null && (
        <>
          {(isTrip || documents.length > 0) && (
            <Documents pages={documents} root={root} select={(id) => open({ id })} />
          )}
          <Files
            title={t(isTrip ? "recordNotebook.tripFiles" : "recordNotebook.clientFiles")}
            files={files}
            busy={busy}
            add={() => addFile((notes ?? root).id)}
            open={openFile}
          />
        </>
      )}
    </div>
  );
}

interface DocumentsProps {
  pages: ContentPage[];
  root: ContentPage;
  select(id: string): void;
}

function Documents({ pages, root, select }: DocumentsProps) {
  const { t, i18n } = useTranslation();

  /** What it says. Of two proposals for one trip, the time tells which is the newer one. */
  function lineOf(page: ContentPage): string {
    const excerpt = recordPageExcerpt(page, t);
    const hasNamesake = pages.some(({ id, title }) => id !== page.id && title === page.title);
    if (excerpt && !hasNamesake) return excerpt;
    const date = localTime(page.updatedAt, i18n.language, hasNamesake ? undefined : { dateStyle: "medium" });
    return [t("recordNotebook.updated", { date }), excerpt].filter(Boolean).join(" · ");
  }

  return (
    <section className="mt-4">
      <Head title={t("recordNotebook.documents")} />
      {pages.length === 0 && <p className="soft">{t("recordNotebook.noDocuments")}</p>}
      <Items>
        {pages.map((page) => (
          <Item
            key={page.id}
            icon={FileText}
            title={page.id === root.id ? t("recordNotebook.general") : page.title}
            onOpen={() => select(page.id)}
          >
            <span className="small quiet two-lines">{lineOf(page)}</span>
          </Item>
        ))}
      </Items>
    </section>
  );
}

interface FilesProps {
  title: string;
  files: ContentItem[];
  busy: boolean;
  add(): void;
  open(id: string): void;
}

function Files({ title, files, busy, add, open }: FilesProps) {
  const { t } = useTranslation();
  return (
    <section className="mt-4">
      <Head title={title}>
        <Button variant="bare" size="short" disabled={busy} onClick={add}>
          {t("workspacePages.addFile")}
        </Button>
      </Head>
      <Items>
        {files.map(({ id, name }) => (
          <Item key={id} icon={File} title={name} onOpen={() => open(id)} />
        ))}
      </Items>
    </section>
  );
}
