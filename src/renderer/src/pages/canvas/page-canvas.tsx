/*
 * Lays out one page for reading and writing, either as a full page or embedded in another view.
 * usePageWriting supplies the page with the user's draft applied, while savedPage is the stored
 * state; pageRole decides from them and the record model which parts appear and in what order.
 * Requests from elsewhere arrive as an intent, which opens the move or settings panel or the title
 * once. The panels, the editing tools and the text share their open state here, because keys, menu
 * entries and widgets act on them from outside.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { focusPlace } from "@renderer/kit/focus-place";
import { IconButton } from "@renderer/kit/icon-button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { leaveKeyboard } from "@renderer/kit/leave-keyboard";
import { Page } from "@renderer/kit/page";
import type { PageAction } from "@renderer/navigation/navigation-target";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { ZolPageSections } from "@renderer/records/zol-page-sections";
import { pageReference } from "@renderer/references/follow-reference";
import { ReferenceBacklinks } from "@renderer/references/reference-backlinks";
import type { LiveRead } from "@renderer/util/use-live-read";
import { pageLayout } from "@shared/content/page-layout";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { keyName } from "@shared/shell/browser-keys";
import { Ellipsis } from "lucide-react";
import {
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import type { PageIntent } from "../board/use-board-place";
import { FileConflict } from "../files/file-conflict";
import type { ContentProps, PanelProps } from "../snapshot-store";
import { DraftConflict } from "./draft-conflict";
import { MovePanel } from "./move-panel";
import { PageBlocks } from "./page-blocks";
import { pageRole } from "./page-role";
import { PageSettings } from "./page-settings";
import { HiddenDraft, PageStatus } from "./page-status";
import { PageText } from "./page-text";
import { PlaceBar } from "./place-bar";
import { RoleWidgets } from "./role-widgets";
import { Subpages } from "./subpages";
import { LibraryProfileLink, TitleBlock } from "./title-block";
import { usePagePlace } from "./use-page-place";
import { usePageWriting } from "./use-page-writing";

interface PageCanvasProps extends ContentProps, PanelProps {
  /**
   * The stored page. Commands such as moving work on its revision, whereas text, title and
   * settings work on the draft from usePageWriting.
   */
  savedPage: ContentPage;
  /**
   * The board's, so that another page knows at once what it stands for. Offline it keeps its value, and so does the page
   * its widgets, which go on showing what they had.
   */
  modelRead: LiveRead<ZolModel>;
  intent: PageIntent | null;
  selectPage(id: string): void;
  create(parentId: string | null): unknown;
  showMenu(event: MouseEvent, page: ContentPage): void;
  openTemplates?: () => void;
}

/** Acts once on what the user asked for elsewhere, such as a new name. */
function usePageIntent(
  intent: PageIntent | null,
  canWrite: boolean,
  acts: Record<PageAction, () => unknown>,
) {
  // Holds the intent object last carried out. It is compared by identity, so asking for the same
  // action again needs a new object.
  const done = useRef<PageIntent>(null);
  // The acts are a new object on each render; as an effect event they are read fresh without
  // restarting the effect.
  const act = useEffectEvent((action: PageAction) => acts[action]());
  useEffect(() => {
    // Not again once the page can be written after an outage: the user may be typing elsewhere.
    if (!intent || !canWrite || done.current === intent) return;
    // The page may still be opening.
    const frame = requestAnimationFrame(() => {
      // Marked only inside the frame. If the effect is cleaned up before the frame comes, the
      // intent still counts as open and the next run takes it up.
      done.current = intent;
      act(intent.action);
    });
    return () => cancelAnimationFrame(frame);
  }, [intent, canWrite]);
}

/** One page, to read and to write. */
export function PageCanvas(props: PageCanvasProps) {
  const { t } = useTranslation();
  const { snapshot, savedPage, busy, canWrite, embedded, modelRead, intent, openTemplates } = props;
  const writing = usePageWriting(props);
  const { page, hasDraft, pendingDraft } = writing;
  const { value: model, error: modelError } = modelRead;
  const role = pageRole(modelRead, savedPage, page, embedded);
  // Locks panels, subpages and blocks. The title and text look at pendingDraft alone, so that
  // typing can go on while a command runs.
  const locked = busy || pendingDraft;

  const toolsId = useId();
  const [toolsOpen, setToolsOpen] = useState(false);
  // State rather than a ref: PageText must render again once the tools' fieldset exists, and a ref
  // would not cause that.
  const [toolsTarget, setToolsTarget] = useState<HTMLElement | null>(null);
  const toolsToggle = useRef<HTMLButtonElement>(null);
  const titleField = useRef<HTMLInputElement>(null);
  const textPlace = useRef<HTMLDivElement>(null);
  // Filled by the Page element, and also state so that usePagePlace learns of it. On an embedded
  // page no Page is rendered and it stays null.
  const [box, setBox] = useState<HTMLElement | null>(null);
  usePagePlace(box, savedPage.id);
  // A notebook shows a page for the sake of its writing.
  const [textOpened, setTextOpened] = useVisitState(`${savedPage.id} text`, embedded);
  // Kept under the page's id, so each page has its own state for the connected records.
  const [viewsOpen, setViewsOpen] = useVisitState(`${savedPage.id} views`, false);
  const [moveOpen, setMoveOpen] = useState(false);
  const [settingsOpen, setSettingsOpen] = useState(false);
  const [isRenamed, setIsRenamed] = useState(false);
  const movePanel = useRef<HTMLElement>(null);
  const settingsPanel = useRef<HTMLElement>(null);
  // The panel is rendered synchronously first. With a plain state update its ref would still be
  // null on first opening, and there would be nothing to focus or scroll to.
  function goTo(panel: RefObject<HTMLElement | null>, open: (isOpen: true) => void) {
    flushSync(() => open(true));
    focusPlace(panel.current);
    panel.current?.scrollIntoView({ block: "nearest" });
  }
  usePageIntent(intent, canWrite, {
    move: () => goTo(movePanel, setMoveOpen),
    settings: () => goTo(settingsPanel, setSettingsOpen),
    rename() {
      // A trip's notes stand in its notebook without their title.
      flushSync(() => setIsRenamed(true));
      // The title field can be missing even now, for instance where a cover shows the name; then
      // nothing is focused.
      titleField.current?.focus();
      titleField.current?.select();
    },
  });

  /** Before the editor, which would only drop the focus on Escape. */
  function onKeyDown(event: KeyboardEvent) {
    const saves = keyName(event) === "S" && (event.ctrlKey || event.metaKey);
    const closesTools = event.key === "Escape" && toolsOpen;
    // Keys that belong to an input method's composition pass through untouched, as does anything
    // that neither saves nor closes the tools.
    if (isImeComposing(event) || (!saves && !closesTools)) return;
    event.preventDefault();
    event.stopPropagation();
    // The event has been stopped by now, so Ctrl+S or Cmd+S does not open the browser's own save
    // dialog even where the user cannot write.
    if (saves) return void (canWrite && writing.save());
    setToolsOpen(false);
    // Focus returns to the button that opened the tools, since the fieldset that may have held it
    // is about to be hidden.
    toolsToggle.current?.focus();
  }

  /** From the title, Enter leads on to the text. */
  function onTitleKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || isImeComposing(event)) return;
    event.preventDefault();
    // While the text cannot be edited nothing matches, and the focus stays in the title.
    textPlace.current?.querySelector<HTMLElement>("[contenteditable=true]")?.focus();
  }

  // Passed to the role widgets as their way to the writing: opens the text and moves the keyboard
  // to its summary. The scrolling is done by scrollIntoView, so focus is told not to scroll a
  // second time.
  function editNotes() {
    setTextOpened(true);
    const toggle = textPlace.current?.querySelector("summary");
    toggle?.scrollIntoView();
    toggle?.focus({ preventScroll: true });
  }

  // Advisor notes go without a title until a rename has been asked for.
  const isNamed = isRenamed || !role.isAdvisorNotes;
  // Embedded, a page bound to a record shows no title field, and advisor notes only once renaming.
  // On a full page the title is left out just where a cover or identity widget already shows the
  // name.
  const hasTitle = embedded ? !savedPage.recordBinding && isNamed : !role.hasCover;
  const subpages = snapshot.pages.filter(
    ({ trashRootId, parentId }) => !trashRootId && parentId === savedPage.id,
  );
  // Read from the draft, so a layout chosen in the settings shows before it is saved.
  const isCollection = pageLayout(page) === "collection";
  // A collection keeps its list even with no subpages, while a document page needs at least one.
  // Hubs, rich pages and embedded pages do without the list altogether.
  const hasSubpages =
    !embedded &&
    (subpages.length > 0 || isCollection) &&
    !(role.isDestinationHub || role.isLibraryHub || role.isRich);
  const subpageList = hasSubpages && (
    <Subpages {...props} page={page} subpages={subpages} disabled={locked} />
  );
  // Until the model is there, nobody knows whether the widgets will show the same record.
  const isRoleKnown = !savedPage.recordBinding || model !== null || modelError !== null;
  // A failed read also counts as an answer, or a page bound to a record would never show its
  // sections while the model cannot be had.
  const sections = isRoleKnown && (
    <ZolPageSections
      snapshot={snapshot}
      page={savedPage}
      command={writing.changeViews}
      showControls={settingsOpen}
      hideProperties={role.isRich || role.isProfile}
    />
  );
  // Where live records or a profile lead, the sections move below the text. They appear in one of
  // three places, which exclude each other: above the text, below it while the settings are open,
  // or in a disclosure if there are saved views. With the settings open they stand free, since
  // their controls are shown then.
  const sectionsLast = role.isRich || role.isProfile;
  const hasViews = !!savedPage.queryViews?.length;

  // The key handler is attached for the capture phase, so it runs before the handlers of the
  // title, the editor and the panels inside.
  const content = (
    <div
      className="in-turn"
      data-page={savedPage.id}
      onKeyDownCapture={onKeyDown}
      onMouseDownCapture={leaveKeyboard}
    >
      <PlaceBar {...props} page={savedPage} model={model}>
        {canWrite && (
          <>
            <Button
              ref={toolsToggle}
              variant="bare"
              size="short"
              aria-expanded={toolsOpen}
              aria-controls={toolsId}
              onClick={() => setToolsOpen(!toolsOpen)}
            >
              {t("workspacePages.editingTools")}
            </Button>
            <IconButton
              icon={Ellipsis}
              size="short"
              label={t("workspacePages.pageActions")}
              onClick={(event) => props.showMenu(event, savedPage)}
            />
          </>
        )}
      </PlaceBar>
      {canWrite && moveOpen && <MovePanel {...props} ref={movePanel} page={savedPage} hasDraft={hasDraft} />}
      {hasTitle && (
        <TitleBlock
          {...props}
          writing={writing}
          // Whoever types on while something is under way must not lose a word.
          disabled={pendingDraft}
          titleField={titleField}
          onKeyDown={onTitleKeyDown}
        />
      )}
      <LibraryProfileLink workspaceId={snapshot.workspaceId} page={savedPage} />
      <HiddenDraft writing={writing} />
      <PageStatus {...props} writing={writing} role={role} hosted={snapshot.hosted} />
      {writing.inConflict && <DraftConflict draft={page} saved={savedPage} onKeepDraft={writing.keepDraft} />}
      <RoleWidgets {...props} model={model} role={role} page={savedPage} editNotes={editNotes} />
      {canWrite && (
        <fieldset
          id={toolsId}
          ref={setToolsTarget}
          className="mt-3 mb-4 flex flex-wrap items-center gap-3"
          hidden={!toolsOpen}
          aria-label={t("workspacePages.editingTools")}
        />
      )}
      {canWrite && savedPage.fileState !== "ready" && (
        <FileConflict {...props} id={savedPage.id} revision={savedPage.revision} asset={false} />
      )}
      {canWrite && settingsOpen && (
        <PageSettings
          ref={settingsPanel}
          snapshot={snapshot}
          savedPage={savedPage}
          writing={writing}
          disabled={locked}
          openTemplates={openTemplates}
          onClose={() => setSettingsOpen(false)}
        />
      )}
      {isCollection && subpageList}
      {!embedded && !sectionsLast && sections}
      <div ref={textPlace}>
        <PageText
          {...props}
          writing={writing}
          role={role}
          disabled={!canWrite || pendingDraft}
          toolsOpen={toolsOpen}
          toolsTarget={toolsTarget}
          opened={textOpened}
          setOpened={setTextOpened}
        />
      </div>
      {!embedded && sectionsLast && settingsOpen && sections}
      {!embedded && sectionsLast && !settingsOpen && hasViews && (
        <Disclosure title={t("recordProfile.connectedRecords")} open={viewsOpen} onToggle={setViewsOpen}>
          {sections}
        </Disclosure>
      )}
      {!isCollection && subpageList}
      <PageBlocks {...props} page={page} disabled={locked} />
      <ReferenceBacklinks
        reference={pageReference(snapshot.contentWorkspaceId ?? "", savedPage.id)}
        hideEmpty
      />
    </div>
  );
  // Embedded content comes without the Page frame, as the view around it brings its own.
  return embedded ? (
    content
  ) : (
    <Page ref={setBox} variant="text">
      {content}
    </Page>
  );
}
