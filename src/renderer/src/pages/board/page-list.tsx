import { useEditedPages } from "@renderer/content/drafts";
import { Field } from "@renderer/kit/field";
import { onFirstClick } from "@renderer/kit/first-click";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import { placeOfAlike } from "@shared/content/readable-title";
import { foundIn } from "@shared/util/token-search";
import { ArchiveRestore, ChevronsDownUp, FileUp, LayoutTemplate, Plus, Search, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";
import { draftMark, PageRows, type PageRowsProps } from "./page-rows";
import { pageAncestors } from "./page-tree";
import styles from "./page-tree.module.css";
import { pageIcon } from "./workspace-page-icon";

interface PageListProps extends Omit<PageRowsProps, "edited" | "aboveEdited"> {
  run: ContentProps["run"];
  query: string;
  onQuery(query: string): void;
  collapseAll(): void;
  /** Absent when the workspace has no use for them. */
  openTemplates?: (() => void) | undefined;
  trashOpen: boolean;
  openTrash(): void;
}

/** All pages of the workspace: as a tree, or those that match what the user looks for. */
export function PageList(props: PageListProps) {
  const { t } = useTranslation();
  const { snapshot, busy, canWrite, expanded, query, run, create, openTemplates } = props;
  const { workspaceId } = snapshot;
  const edited = useEditedPages(snapshot);
  const marks = {
    edited: new Set(edited),
    aboveEdited: new Set(edited.flatMap((id) => pageAncestors(snapshot.pages, id))),
  };
  const trashed = snapshot.pages.filter(({ trashRootId }) => trashRootId).length;
  return (
    <>
      <Head title={t("workspacePages.pages")}>
        <IconButton
          icon={ChevronsDownUp}
          size="short"
          label={t("workspacePages.collapseAll")}
          disabled={expanded.size === 0}
          onClick={props.collapseAll}
        />
        {canWrite && (
          <IconButton
            icon={Plus}
            size="short"
            label={t("workspacePages.newPage")}
            disabled={busy}
            onClick={onFirstClick(() => create(null))}
          />
        )}
      </Head>
      <Field
        icon={Search}
        type="search"
        placeholder={t("workspacePages.findPage")}
        aria-label={t("workspacePages.findPage")}
        value={query}
        onChange={(event) => props.onQuery(event.target.value)}
      />
      <div className="scroll">
        {query ? (
          <FoundPages {...props} edited={marks.edited} />
        ) : (
          <ul className={styles.tree} aria-label={t("workspacePages.pageTree")}>
            <PageRows parentId={null} depth={0} {...props} {...marks} />
          </ul>
        )}
        {canWrite && (
          <Row
            icon={Plus}
            label={t("workspacePages.newPage")}
            disabled={busy}
            onClick={onFirstClick(() => create(null))}
          />
        )}
        {canWrite && openTemplates && (
          <Row icon={LayoutTemplate} label={t("travelPages.templatesTitle")} onClick={openTemplates} />
        )}
      </div>
      <Row
        icon={Trash2}
        label={t("workspacePages.trash")}
        more={trashed}
        current={props.trashOpen}
        onClick={props.openTrash}
      />
      {canWrite && (
        <Row
          icon={FileUp}
          label={t("workspacePages.importMarkdown")}
          disabled={busy}
          onClick={() => run(() => oruDesktop.content.importPage(workspaceId, null))}
        />
      )}
      {!snapshot.hosted && (
        <Row
          icon={ArchiveRestore}
          label={t("workspaceContent.backup")}
          disabled={busy}
          onClick={() => run(() => oruDesktop.content.backup(workspaceId))}
        />
      )}
    </>
  );
}

function FoundPages({
  snapshot,
  query,
  currentId,
  selectPage,
  showMenu,
  edited,
}: PageListProps & Pick<PageRowsProps, "edited">) {
  const { t } = useTranslation();
  const pages = snapshot.pages.filter(({ trashRootId }) => !trashRootId);
  const found = foundIn(pages, query, ({ title }) => [title]);
  if (found.length === 0) return <p className="quiet p-2">{t("workspaceContent.noResults")}</p>;
  return found.map((page) => (
    <Row
      key={page.id}
      icon={pageIcon({ page })}
      label={page.title}
      data-tooltip={placeOfAlike(snapshot.pages, page) || undefined}
      current={page.id === currentId}
      onClick={() => selectPage(page.id)}
      onContextMenu={(event) => showMenu(event, page)}
      {...(edited.has(page.id) && draftMark(t))}
    />
  ));
}
