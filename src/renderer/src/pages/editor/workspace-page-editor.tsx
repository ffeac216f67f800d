import { BlockNoteView } from "@blocknote/ariakit";
import { TableHandlesExtension } from "@blocknote/core/extensions";
import { menuDivider, useContextMenu } from "@renderer/kit/context-menu";
import { Notice } from "@renderer/kit/notice";
import { buildDefaultContextMenu } from "@renderer/kit/text-context-menus";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { linkedHeading } from "@renderer/markdown/linked-heading";
import { pageReference } from "@renderer/references/follow-reference";
import { copyText } from "@renderer/util/clipboard";
import { openExternal } from "@renderer/util/open-external";
import type { PageDocument } from "@shared/content/page-document";
import { flattenBlocks } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import { referenceURL } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { type DragEvent, type MouseEvent, type RefObject, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useTranslation } from "react-i18next";
import { createPageEditor, openedBlocks } from "./create-page-editor";
import { EditorMenus } from "./editor-menus";
import type { EditorSession } from "./editor-session";
import { EditorTools } from "./editor-tools";
import { newerText } from "./newer-text";
import "@renderer/kit/block-editor.css";
import styles from "./page-editor.module.css";
import { EditableContext } from "./reference-spec";
import { tableMenu } from "./table-menu";
import { useEditorSession } from "./use-editor-session";
import { blockSelector, useJumpToBlock } from "./use-jump-to-block";

interface PageEditorProps {
  workspaceId: string;
  contentWorkspaceId: string;
  /** Others read the page, too. */
  isShared: boolean;
  /** What links to blocks can lead to. */
  savedPage: ContentPage;
  /** With the text to start from, which is read once for each `textKey`. */
  page: ContentPage;
  textKey: string;
  lineEnd?: string;
  disabled: boolean;
  /** Where the editor's tools go. */
  toolsTarget: HTMLElement | null;
  placeholder?: string;
  session: RefObject<EditorSession>;
  onChange(document: PageDocument, body: string): void;
}

/** A link leads to a heading of the page, or by whichever click to the system's browser; the host refuses all but web addresses. */
function followLink(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest("a[href]");
  if (!link || event.button > 1) return;
  event.preventDefault();
  const href = link.getAttribute("href") ?? "";
  const heading = linkedHeading(event.currentTarget, href);
  if (heading) heading.scrollIntoView({ block: "center" });
  else openExternal(href);
}

/** The writing of one page. It saves nothing: whoever shows it keeps what it reports. */
export function WorkspacePageEditor(props: PageEditorProps) {
  const { workspaceId, contentWorkspaceId, savedPage, page, lineEnd, disabled, toolsTarget } = props;
  const { id: pageId, document, body } = page;
  const { t, i18n } = useTranslation();
  const container = useRef<HTMLDivElement>(null);
  /** The next save settles what it is about. */
  const [notice, setNotice] = useState<{ text: TextKey; revision: number } | null>(null);
  const [searchesAll, setSearchesAll] = useState(false);
  const { show, ContextMenuComponent } = useContextMenu();

  const [editor] = useState(() => {
    const placeholder = props.placeholder ?? t("workspacePages.editorPlaceholder");
    return createPageEditor({ document, body, lineEnd, placeholder, language: i18n.language }, t);
  });
  const sharedStore = props.isShared ? contentWorkspaceId : undefined;
  useEditorSession({
    ...{ editor, document, disabled, sharedStore, textKey: props.textKey },
    takeText: () =>
      editor.getExtension(newerText)?.take(openedBlocks({ document, body, lineEnd }), document !== null),
    session: props.session,
    onChange: props.onChange,
  });
  // A menu that closes takes the keyboard with it: the next words, and the keys that save, would do nothing.
  useKeptFocus(container, () => editor.domElement);
  const notify = (text: TextKey) => setNotice({ text, revision: savedPage.revision });
  const highlighted = useJumpToBlock({ editor, container, workspaceId, pageId }, (found) =>
    found ? setNotice(null) : notify("contentReferences.targetMissing"),
  );

  async function copyBlock(blockId: string) {
    const block = flattenBlocks(savedPage.document ?? []).find(({ id }) => id === blockId);
    if (!block) {
      // Blocks have no lasting ids until the page was first saved here, as after an import.
      if (!savedPage.document && !disabled) props.session.current.reportUnchanged?.();
      return notify("contentReferences.saveBlockFirst");
    }
    const targetKind = block.type === "heading" ? "section" : "block";
    const reference = { ...pageReference(contentWorkspaceId, pageId), blockId, targetKind } as const;
    if (!(await copyText(referenceURL(reference)))) notify("contentReferences.copyFailed");
  }

  function openMenu(event: MouseEvent) {
    const { target } = event;
    const blockId =
      target instanceof Element && target.closest("[data-node-type][data-id]")?.getAttribute("data-id");
    const label = t("contentReferences.copyBlockLink");
    if (blockId) return show(event, [{ id: "copy-block", label, action: () => copyBlock(blockId) }]);
    // The menu key is pressed in the whole text.
    const items = target === editor.domElement && !disabled ? tableMenu(editor) : [];
    if (items.length > 0) show(event, [...items, menuDivider("divider"), ...buildDefaultContextMenu()]);
  }

  /** The handle that a block or a row was moved by takes the keyboard with it. */
  function goOnFromDropped({ dataTransfer: { types }, clientX: left, clientY: top }: DragEvent) {
    const isInTable = types.length === 0;
    // Words that were dropped stay selected where they are now.
    if (!isInTable && !types.includes("blocknote/html")) return;
    setTimeout(() => {
      const dropped = isInTable && editor.prosemirrorView.posAtCoords({ left, top });
      if (dropped) editor._tiptapEditor.commands.setTextSelection(dropped.pos);
      editor.focus();
    });
  }

  /**
   * The handle of a row or column stays while it is dragged: a page that scrolls meanwhile would hide it, nothing would tell
   * that the drag is over, and the next block that is dragged would move the row, too.
   */
  function keepHandle({ dataTransfer: { types } }: DragEvent) {
    if (types.length === 0) editor.getExtension(TableHandlesExtension)?.freezeHandles();
  }

  /** When a drag is over, the library takes the keyboard from the text, and waits for the release of the pointer with its toolbar. */
  function goOnFromDrag() {
    editor.getExtension(TableHandlesExtension)?.unfreezeHandles();
    editor.prosemirrorView.root.dispatchEvent(new PointerEvent("pointerup"));
    if (!window.document.querySelector(":focus")) editor.focus();
  }

  const tools = (
    <EditorTools
      editor={editor}
      disabled={disabled}
      searchesAll={searchesAll}
      onSearchAll={setSearchesAll}
      onCopyBlock={copyBlock}
    />
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the handlers are about what the editor draws in it
    <div
      ref={container}
      className={styles.editor}
      onClickCapture={followLink}
      onAuxClickCapture={followLink}
      onContextMenu={openMenu}
      onBlur={() => props.session.current.flush()}
      onDropCapture={goOnFromDropped}
      onDragStart={keepHandle}
      onDragEnd={goOnFromDrag}
    >
      {toolsTarget && createPortal(tools, toolsTarget)}
      {notice?.revision === savedPage.revision && <Notice slim>{t(notice.text)}</Notice>}
      {highlighted && (
        <style>{`${blockSelector(highlighted)} { outline: 2px solid var(--color-tone); border-radius: 6px; }`}</style>
      )}
      <EditableContext value={!disabled}>
        <BlockNoteView
          {...{ editor, formattingToolbar: false, sideMenu: false, slashMenu: false, emojiPicker: false }}
        >
          <EditorMenus editor={editor} workspaceId={workspaceId} searchesAll={searchesAll} />
        </BlockNoteView>
      </EditableContext>
      {ContextMenuComponent}
    </div>
  );
}
