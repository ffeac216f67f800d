/*
 * Shows one text file in a preview pane, as editable source or, for Markdown and HTML, as a
 * rendered page. The text and its save state live in the store of the document that
 * useOpenDocument returns, and edits, saves and reverts go through that document. Kept here are
 * just the view mode and whether the editor has been opened. The editor is mounted when first
 * needed and from then on hidden rather than removed, so switching views keeps its state. Errors,
 * resumed edits and changes on disk appear as notices above the text.
 */
import { EditorView } from "@codemirror/view";
import { Badge } from "@renderer/kit/badge";
import { LinkButton } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { leaveKeyboard } from "@renderer/kit/leave-keyboard";
import { Notice } from "@renderer/kit/notice";
import { TextFileContext } from "@renderer/markdown/markdown-elements";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { onKeepEditing, type PreviewTarget } from "@renderer/store/interface/preview-slice";
import { usePanelRoot } from "@renderer/store/workspaces/panel-root";
import { workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import { keyName } from "@shared/shell/browser-keys";
import { Code, Eye, FileCode, RotateCcw, Save } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CodeEditor } from "../editor/code-editor";
import { getCodeEditorLanguageExtensions } from "../editor/language-modes";
import { HtmlPreview } from "./html-preview";
import { previewErrorText } from "./preview-error";
import { NoContent, PreviewPane } from "./preview-pane";
import { useOpenDocument } from "./use-open-document";

/**
 * Anchored at the end and blind to case: "README.MD" matches, "notes.md.txt" doesn't.
 */
const MARKDOWN = /\.(?:md|markdown|mdx)$/i;
const HTML = /\.html?$/i;
const VIEW_MODES = [
  { value: "source", icon: Code, label: "files.preview.sourceViewTitle" },
  { value: "preview", icon: Eye, label: "files.preview.previewViewTitle" },
] as const;

/** A text file: its source in the editor, and for Markdown and HTML the rendered page. Give it the path as its key. */
export function TextPreview({ target, displayPath }: { target: PreviewTarget; displayPath: string }) {
  const { t } = useTranslation();
  const file = useOpenDocument(target);
  const { status, text, savedText, isUtf8, error, justSaved, newer, isResumed, diskVersion } = useStore(
    file.store,
  );
  const isMarkdown = MARKDOWN.test(displayPath);
  const hasPreview = isMarkdown || HTML.test(displayPath);
  // The initial value counts on the first render only, which is why a new path needs a new key:
  // "readme.md" starts rendered, "main.ts" starts as source.
  const [mode, setMode] = useState(hasPreview ? "preview" : "source");
  /** Once opened, the source waits behind the preview, with the caret and all that can be undone. */
  const [sourceOpened, setSourceOpened] = useState(!hasPreview);
  const source = useRef<HTMLDivElement>(null);
  // A link in the chat may have given only the file's name.
  const root = usePanelRoot();
  // Falls back to the shown path when there is no panel root or no relative path comes back.
  const filePath = (root && workspaceRelativeGitPath(target.path, root)) ?? displayPath;
  // Compared by content, so typing a letter and deleting it again leaves the file unmodified.
  const dirty = text !== savedText;
  // Enables both the save and the revert button. The links in the notices call revert() without
  // this condition.
  const canSave = dirty && status === "ready";

  // Fetched while the file is being read.
  useEffect(() => void getCodeEditorLanguageExtensions(filePath), [filePath]);

  // Takes Ctrl+S or Cmd+S without Shift or Alt, and leaves other keys to whoever else listens. It
  // isn't bound to canSave, so save() is called for an unchanged file, too.
  function saveOnKey(event: KeyboardEvent) {
    if (!(event.ctrlKey || event.metaKey) || event.shiftKey || event.altKey || keyName(event) !== "S") return;
    event.preventDefault();
    void file.save();
  }

  function show(value: typeof mode) {
    // The view has to change in the DOM before the focus call below, because an element inside a
    // hidden wrapper can't take the focus. On the first switch to the source there is no wrapper
    // yet, so source.current is null and nothing is focused.
    flushSync(() => setMode(value));
    if (value !== "source") return;
    setSourceOpened(true);
    // Whoever comes back writes on where they left.
    if (source.current) EditorView.findFromDOM(source.current)?.focus();
  }

  // The subscription below is made once, with an empty dependency list. The effect event lets it
  // still call the show() of the latest render.
  const keepEditing = useEffectEvent(() => show("source"));
  useEffect(() => onKeepEditing(() => keepEditing()), []);

  /** Only an editor that holds the edits can bring them back. */
  function revert() {
    // Mounts the editor with the edited text before that text is replaced. Were revert() to run
    // first, the editor would start with the reverted text and have nothing to undo. The mode
    // stays as it is, so from the preview the editor is mounted hidden.
    flushSync(() => setSourceOpened(true));
    file.revert();
  }

  // Runs in preview mode only, which needs hasPreview, so whatever isn't Markdown here is HTML.
  // Markdown is drawn from the text in the store and shows unsaved edits; the HTML preview is
  // given the target and the disk version instead of that text.
  function rendered() {
    if (!isMarkdown) return <HtmlPreview target={target} diskVersion={diskVersion} />;
    return (
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to scroll it
      <article className="scroll min-h-0 flex-1 px-6 pt-2 pb-8 -outline-offset-2" tabIndex={0}>
        <div className="mx-auto max-w-3xl">
          <TextFileContext value={target.path}>
            <MarkdownRenderer content={text} />
          </TextFileContext>
        </div>
      </article>
    );
  }

  // Unsaved edits win over a recent save: typing right after saving shows the modified badge at
  // once. In a narrow pane with view buttons the badge is left to screen readers.
  const badge = (justSaved || dirty) && (
    <Badge variant={dirty ? "warn" : "good"} className={hasPreview ? "@max-xs:sr-only" : undefined}>
      {t(dirty ? "files.preview.modifiedBadge" : "files.preview.savedBadge")}
    </Badge>
  );
  const controls = (
    <>
      {hasPreview &&
        VIEW_MODES.map(({ value, icon, label }) => (
          <IconButton
            key={value}
            icon={icon}
            size="short"
            label={t(label)}
            aria-pressed={mode === value}
            onClick={() => show(value)}
          />
        ))}
      <IconButton
        icon={RotateCcw}
        size="short"
        label={t("files.preview.revertTitle")}
        disabled={!canSave}
        onClick={revert}
      />
      <IconButton
        icon={Save}
        size="short"
        label={t("files.preview.saveTitle")}
        // A press on a disabled button takes the keyboard away.
        className="disabled:pointer-events-none"
        disabled={!canSave}
        onClick={file.save}
      />
    </>
  );

  // The key handler sits on the whole pane, so the shortcut works wherever the focus is inside it.
  // Loading and unreadable replace the content; with any other status an error is shown beside the
  // text. The notice on resumed edits gives way to one on a newer disk state, so the two never
  // offer revert() side by side. Text that isn't UTF-8 can be read but not edited.
  return (
    <PreviewPane
      aria-label={t("files.preview.label")}
      icon={FileCode}
      path={displayPath}
      badge={badge}
      controls={controls}
      closeLabel={t("files.preview.closeTitle")}
      onKeyDown={saveOnKey}
      onMouseDownCapture={leaveKeyboard}
    >
      {status === "loading" || status === "unreadable" ? (
        <NoContent error={error} />
      ) : (
        <>
          {/* Above the text and not in its place: what can't be saved can still be copied. */}
          {error && (
            <Notice slim variant="bad" className="mx-2 mb-2 flex-none">
              {previewErrorText(error, t)}
            </Notice>
          )}
          {isResumed && !newer && (
            <Notice
              slim
              className="mx-2 mb-2 flex-none"
              action={<LinkButton onClick={revert}>{t("files.preview.discardResumed")}</LinkButton>}
            >
              {t("files.preview.resumed")}
            </Notice>
          )}
          {newer?.kind === "missing" && (
            <Notice slim variant="warn" className="mx-2 mb-2 flex-none">
              {t("files.preview.missing")}
            </Notice>
          )}
          {newer && newer.kind !== "missing" && (
            <Notice
              slim
              variant="warn"
              className="mx-2 mb-2 flex-none"
              action={<LinkButton onClick={revert}>{t("files.preview.loadFromDisk")}</LinkButton>}
            >
              {t("files.preview.changedOnDisk")}
            </Notice>
          )}
          {!isUtf8 && mode === "source" && (
            <Notice slim variant="warn" className="mx-2 mb-2 flex-none">
              {t("files.preview.notUtf8")}
            </Notice>
          )}
          {sourceOpened && (
            <div ref={source} className={mode === "source" ? "contents" : "hidden"}>
              <CodeEditor
                filePath={filePath}
                value={text}
                savedValue={savedText}
                readOnly={!isUtf8}
                onChange={file.edit}
              />
            </div>
          )}
          {mode === "preview" && rendered()}
        </>
      )}
    </PreviewPane>
  );
}
