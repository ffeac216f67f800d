import { draftKey } from "@renderer/content/drafts";
import { restoreBranch } from "@renderer/content/restore-page";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { ListDetail } from "@renderer/kit/list-detail";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand, onDemand } from "@renderer/kit/on-demand";
import { Page } from "@renderer/kit/page";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useLinkedPageTitles, withLinkedPageTitle } from "@renderer/records/linked-page-titles";
import { useZolModel } from "@renderer/records/use-zol-read";
import { ZolDirectory } from "@renderer/records/zol-directory";
import { takenUp } from "@shared/content/taken-up";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { workspaceExperience } from "@shared/records/workspace-experience";
import { createUnanswered } from "@shared/util/unanswered";
import { FileText } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { PageCanvas } from "../canvas/page-canvas";
import type { ContentProps, PanelProps } from "../snapshot-store";
import { PageList } from "./page-list";
import { pageAncestors } from "./page-tree";
import styles from "./page-tree.module.css";
import { useBoardPlace } from "./use-board-place";
import { usePageExpansion } from "./use-page-expansion";
import { usePageMenu } from "./use-page-menu";

const ContentLibraryPanel = onDemand(
  async () => (await import("../library/content-library-panel")).ContentLibraryPanel,
);
const IntakeFilesPanel = onDemand(async () => (await import("../files/intake-files-panel")).IntakeFilesPanel);
const TravelTemplateDialog = dialogOnDemand(
  async () => (await import("../templates/travel-template-dialog")).TravelTemplateDialog,
);

const newId = () => crypto.randomUUID();
const askForPage = createUnanswered<string>();

/** Tells the rest of the window which saved page is really on screen. */
function useDisplayedPage(snapshot: ContentSnapshot, page: ContentPage | undefined): void {
  const { workspaceId } = snapshot;
  const { id: pageId, revision = 0 } = page ?? {};
  const key = pageId && draftKey(snapshot, pageId);
  // Every visit clears what was told before.
  const nonce = useContentNavigation((state) => state.target?.nonce);
  useEffect(() => {
    const { display } = useContentNavigation.getState();
    void nonce;
    display(pageId && key ? { workspaceId, pageId, revision, draftKey: key } : null);
  }, [workspaceId, pageId, revision, key, nonce]);
  // Only when it goes: a page that was saved is still on screen.
  useEffect(() => () => useContentNavigation.getState().display(null), []);
}

/** The pages of a store, with the shown one beside them; or its files, its records or its trash. */
export function ContentBoard(props: ContentProps & PanelProps) {
  const { t } = useTranslation();
  const { busy, canWrite, command, run, mode, embedded } = props;
  const { workspaceId } = props.snapshot;
  const modelRead = useZolModel(workspaceId);
  const { value: model, error: modelError } = modelRead;
  const titles = useLinkedPageTitles([{ id: workspaceId, pages: props.snapshot.pages }]);
  const snapshot = {
    ...props.snapshot,
    pages: props.snapshot.pages.map((page) => withLinkedPageTitle(workspaceId, page, titles)),
  };

  const { savedPage, tab, intent, setTab, setIntent, choosePage, leaveTo } = useBoardPlace(snapshot, props);
  const shownPage = tab === "page" ? savedPage : undefined;
  const { expanded, reveal, toggle, collapseAll } = usePageExpansion(snapshot, savedPage?.id ?? "");
  const [query, setQuery] = useState("");
  const trashRootId = shownPage?.trashRootId;
  const isDisplayed = shownPage?.fileState === "ready" && !trashRootId;
  useDisplayedPage(snapshot, isDisplayed ? shownPage : undefined);

  function selectPage(id: string) {
    choosePage(id);
    setQuery("");
    reveal(pageAncestors(snapshot.pages, id));
  }

  async function create(parentId: string | null) {
    const shownId = () => useContentNavigation.getState().displayed?.pageId;
    const [from, focused] = [shownId(), document.activeElement];
    const title = t("workspacePages.untitled");
    const name = [workspaceId, snapshot.contentWorkspaceId, parentId, title, takenUp(snapshot)];
    const id = await askForPage(name, newId, async (pageId) => {
      const page = { id: pageId, parentId, title, body: "", document: null };
      return (await command({ type: "create-page", ...page })) ? pageId : null;
    });
    if (!id) return;
    if (parentId) reveal([parentId]);
    // While the service took its time, the user may have gone on to another page, or on writing on this one.
    const { activeElement } = document;
    const isWriting = activeElement !== focused && activeElement?.matches(":read-write");
    if (isWriting || ![from, id].includes(shownId())) return;
    selectPage(id);
    // Whoever asked for a page goes on with its name.
    setIntent({ id, action: "rename", at: Date.now() });
  }

  const { showMenu, pageMenu } = usePageMenu(
    { ...props, snapshot },
    {
      create,
      ask(page, action) {
        selectPage(page.id);
        setIntent({ id: page.id, action, at: Date.now() });
      },
      leaveTo,
    },
  );

  // With a blueprint, travel pages come from it.
  const hasTemplates = !model || (!model.blueprint && workspaceExperience(model).kind === "travel");
  const [templatesOpen, setTemplatesOpen] = useState(false);
  const openTemplates = canWrite && hasTemplates ? () => setTemplatesOpen(true) : undefined;

  const actions = { selectPage, create, showMenu };
  const detail = (
    <>
      {tab === "records" && (
        <Page>
          <ZolDirectory snapshot={snapshot} />
        </Page>
      )}
      {tab === "library" && (
        <Page>
          <IntakeFilesPanel workspaceId={workspaceId} readOnly={!canWrite} hosted={snapshot.hosted} />
        </Page>
      )}
      {tab === "trash" && (
        <ContentLibraryPanel
          workspaceId={workspaceId}
          initialFilter="trash"
          contentType="pages"
          canWrite={canWrite}
        />
      )}
      {trashRootId && (
        <Notice
          variant="warn"
          className="mx-4 mt-3"
          action={
            canWrite && (
              <LinkButton
                disabled={busy}
                onClick={() => run(() => restoreBranch(props.snapshot, trashRootId))}
              >
                {t("workspacePages.restorePage")}
              </LinkButton>
            )
          }
        >
          {t("workspacePages.shownPageTrashed")}
        </Notice>
      )}
      {shownPage && (
        <PageCanvas
          key={JSON.stringify([snapshot.hosted?.accountId, snapshot.contentWorkspaceId, shownPage.id])}
          {...props}
          canWrite={canWrite && !trashRootId}
          {...actions}
          snapshot={snapshot}
          savedPage={shownPage}
          modelRead={modelRead}
          intent={intent?.id === shownPage.id ? intent : null}
          openTemplates={openTemplates}
        />
      )}
      {tab === "page" && !shownPage && (
        <EmptyState
          icon={FileText}
          className="m-auto"
          action={
            canWrite && (
              <Button disabled={busy} onClick={() => create(null)}>
                {t("workspacePages.newPage")}
              </Button>
            )
          }
        >
          {t("workspacePages.noPages")}
        </EmptyState>
      )}
    </>
  );

  return (
    <div className={styles.board}>
      {mode === "pages" && !embedded ? (
        <ListDetail
          bare
          label={t("workspacePages.pageTree")}
          list={
            <PageList
              {...props}
              {...actions}
              snapshot={snapshot}
              model={modelError ? null : model}
              currentId={shownPage?.id}
              expanded={expanded}
              onToggle={toggle}
              collapseAll={collapseAll}
              query={query}
              onQuery={setQuery}
              openTemplates={openTemplates}
              trashOpen={tab === "trash"}
              openTrash={() => setTab("trash")}
            />
          }
        >
          <div className="flex flex-col">{detail}</div>
        </ListDetail>
      ) : (
        <div className="flex min-w-0 flex-1 flex-col">{detail}</div>
      )}
      {pageMenu}
      {templatesOpen && openTemplates && (
        <TravelTemplateDialog
          snapshot={snapshot}
          busy={busy}
          command={command}
          activeId={shownPage?.id ?? ""}
          onClose={() => setTemplatesOpen(false)}
          onCreated={selectPage}
        />
      )}
    </div>
  );
}
