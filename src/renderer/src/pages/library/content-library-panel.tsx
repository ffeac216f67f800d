import { launchIntake } from "@renderer/intake/launch-intake";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Page } from "@renderer/kit/page";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useLinkedPageTitles } from "@renderer/records/linked-page-titles";
import { useAppStore } from "@renderer/store/app-store";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { type LibraryDialog, LibraryDialogs } from "./library-dialogs";
import { LibraryList } from "./library-list";
import { LibraryMessages } from "./library-messages";
import { type LibraryFilter, type LibraryRow, type LibrarySearch, libraryRows } from "./library-rows";
import { LibraryToolbar } from "./library-toolbar";
import { openContentPage } from "./open-content-page";
import { preparedStore } from "./prepared-store";
import { storeChoices, storeLabel } from "./store-choices";
import { useLibrary } from "./use-library";
import { useRowMenu } from "./use-row-menu";

interface ContentLibraryPanelProps {
  /** Only this workspace's content. */
  workspaceId?: string;
  initialFilter?: LibraryFilter;
  /** Leaves out files, and all that concerns several workspaces. */
  contentType?: "pages";
  canWrite?: boolean;
}

/** The pages and files of all workspaces, or of one. */
export function ContentLibraryPanel({
  workspaceId,
  initialFilter = "all",
  contentType,
  canWrite = true,
}: ContentLibraryPanelProps) {
  const { t } = useTranslation();
  const actions = useLibrary();
  const { library, busy, change } = actions;
  const pagesOnly = contentType === "pages";
  const [search, setSearch] = useState<LibrarySearch>({
    filter: initialFilter,
    query: "",
    category: "",
    pagesOnly,
  });
  const [chosenStore, chooseStore] = useState(workspaceId ?? "");
  const [dialog, setDialog] = useState<LibraryDialog | null>(null);
  const allStores = library?.workspaces ?? [];
  const stores = chosenStore ? allStores.filter(({ id }) => id === chosenStore) : allStores;
  const rows = libraryRows(stores, useLinkedPageTitles(stores), search);

  function openDialog(opened: LibraryDialog) {
    actions.forgetError();
    setDialog(opened);
  }

  function open(row: LibraryRow) {
    if (row.kind === "file") openDialog({ kind: "preview", row });
    else openContentPage(row.store.id, storeLabel(row.store, t), row.content.id);
  }

  const { showMenu, rowMenu } = useRowMenu({ canWrite, change, open, openDialog });

  const importFile = () =>
    change(async () => {
      const store = await preparedStore(chosenStore);
      if (store.ok) await launchIntake(chosenStore);
      return store;
    });

  return (
    <Page>
      <Head
        of={pagesOnly ? "tab" : "page"}
        title={t(pagesOnly ? "contentLibrary.pages" : "calm.library")}
        line={t("contentLibrary.description")}
      >
        {!pagesOnly && <LibraryShortcuts />}
      </Head>
      <LibraryToolbar
        search={search}
        onSearch={(changed) => setSearch((before) => ({ ...before, ...changed }))}
        stores={
          workspaceId || pagesOnly
            ? undefined
            : { chosen: chosenStore, choices: storeChoices(allStores, t), onChoose: chooseStore }
        }
        busy={busy}
        onImport={canWrite && chosenStore && !pagesOnly ? importFile : undefined}
      />
      <LibraryMessages actions={actions} stores={stores} withNotes={!pagesOnly} />
      {!library && !actions.error && <Waiting>{t("workspaceContent.loading")}</Waiting>}
      {library && <LibraryList rows={rows} busy={busy} canWrite={canWrite} onOpen={open} onMenu={showMenu} />}
      {rowMenu}
      {dialog && <LibraryDialogs dialog={dialog} actions={actions} onClose={() => setDialog(null)} />}
    </Page>
  );
}

function LibraryShortcuts() {
  const { t } = useTranslation();
  const { startNoteFromText } = useAppStore.getState();
  const personal = t("contentLibrary.personal");
  return (
    <Toolbar>
      <Button onClick={() => openContentPage(PERSONAL_CONTENT_WORKSPACE_ID, personal)}>{personal}</Button>
      <Button
        variant="primary"
        icon={Plus}
        onClick={() => startNoteFromText("", PERSONAL_CONTENT_WORKSPACE_ID)}
      >
        {t("workspacePages.newPage")}
      </Button>
    </Toolbar>
  );
}
