import { acceptCompletion } from "@codemirror/autocomplete";
import { indentWithTab } from "@codemirror/commands";
import { indentUnit, syntaxHighlighting } from "@codemirror/language";
import { Compartment, EditorState } from "@codemirror/state";
import { EditorView, keymap } from "@codemirror/view";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { isLightTheme, useAppliedThemeId } from "@renderer/themes/apply-theme";
import { themedHighlightStyle } from "@renderer/themes/highlight-style";
import { isTextName, rememberMarkedCode } from "@renderer/util/clipboard";
import {
  droppedFolderCandidates,
  isFileDrag,
  openFirstDroppedFolder,
} from "@renderer/workspaces/folder-drop";
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { codeEditorSetup, editorPhrases } from "./code-editor-setup";
import { editorTheme } from "./editor-theme";
import { gitGutter, setGitLineMarkers } from "./git-gutter";
import { parseGitLineMarkers } from "./git-line-markers";
import { getCodeEditorLanguageExtensions, languageAtHand } from "./language-modes";
import { ownIndent } from "./own-indent";
import { useGitSnapshot } from "./use-git-snapshot";

const languageSlot = new Compartment();
const optionsSlot = new Compartment();

/** The page's own menu would copy only the drawn part of a long selection, and then cut all of it. */
const platformMenu = EditorView.domEventObservers({ contextmenu: (event) => event.stopPropagation() });

/** The library would write the words of dropped files into this one, and keep a dropped folder from opening. */
const dropsForWindow = EditorView.domEventHandlers({
  drop({ dataTransfer }) {
    if (!isFileDrag(dataTransfer)) return false;
    void openFirstDroppedFolder(droppedFolderCandidates(dataTransfer, oruDesktop.system.getPathForFile));
    return true;
  },
});

interface CodeEditorProps {
  /** From the panel's folder. It picks the language, and names the file to git. */
  filePath: string;
  value: string;
  /** As last read from the disk or written to it. */
  savedValue: string;
  readOnly?: boolean;
  /** After every change of the text, also one that `value` made. */
  onChange?(text: string): void;
}

/** Only what differs, so that the caret stays with its line. */
function changeBetween(old: string, text: string) {
  const shorter = Math.min(old.length, text.length);
  let head = 0;
  while (head < shorter && old[head] === text[head]) head++;
  let tail = 0;
  while (tail < shorter - head && old.at(-1 - tail) === text.at(-1 - tail)) tail++;
  return { from: head, to: old.length - tail, insert: text.slice(head, text.length - tail) };
}

/** One view for each file. Theme, size and language of the interface change it in place, so undo survives them. */
export function CodeEditor(props: CodeEditorProps) {
  return <FileEditor key={props.filePath} {...props} />;
}

function useOptions(filePath: string, readOnly: boolean) {
  const { t } = useTranslation();
  const dark = !isLightTheme(useAppliedThemeId());
  const fontSize = useAppStore((state) => effectiveSetting(state, "codeEditorFontSize"));
  return useMemo(
    () => [
      EditorState.readOnly.of(readOnly),
      EditorView.darkTheme.of(dark),
      EditorView.editorAttributes.of({ style: `font-size: ${fontSize}px` }),
      EditorView.contentAttributes.of({ "aria-label": filePath, tabindex: "0" }),
      editorPhrases(t),
    ],
    [filePath, readOnly, dark, fontSize, t],
  );
}

function FileEditor({ filePath, value, savedValue, readOnly = true, onChange }: CodeEditorProps) {
  const box = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(null);
  /** What the view holds, kept so that a long text isn't joined again for every comparison. */
  const shownText = useRef(value);
  const options = useOptions(filePath, readOnly);
  const { diff, error } = useGitSnapshot(filePath, savedValue);

  const report = useEffectEvent((text: string) => {
    shownText.current = text;
    onChange?.(text);
  });
  const createState = useEffectEvent(() =>
    EditorState.create({
      doc: shownText.current,
      extensions: [
        codeEditorSetup,
        // Escape before Tab leaves the editor, and so does Tab alone in a file that is only read.
        keymap.of([{ key: "Tab", run: acceptCompletion }, indentWithTab]),
        indentUnit.of(ownIndent(shownText.current)),
        gitGutter,
        languageSlot.of(languageAtHand(filePath) ?? []),
        syntaxHighlighting(themedHighlightStyle),
        optionsSlot.of(options),
        EditorView.lineWrapping,
        EditorView.updateListener.of(({ docChanged, state }) => docChanged && report(state.doc.toString())),
        platformMenu,
        dropsForWindow,
        editorTheme,
      ],
    }),
  );

  useLayoutEffect(() => {
    const created = new EditorView({ state: createState(), parent: box.current ?? undefined });
    view.current = created;
    // React would lose a cut: what it began in is gone by then.
    for (const type of isTextName(filePath) ? [] : (["copy", "cut"] as const))
      created.dom.addEventListener(type, rememberMarkedCode);
    void getCodeEditorLanguageExtensions(filePath).then((mode) => {
      if (view.current === created && languageSlot.get(created.state) !== mode)
        created.dispatch({ effects: languageSlot.reconfigure(mode) });
    });
    return () => {
      view.current = null;
      created.destroy();
    };
  }, [filePath]);

  useLayoutEffect(() => {
    if (view.current && optionsSlot.get(view.current.state) !== options)
      view.current.dispatch({ effects: optionsSlot.reconfigure(options) });
  }, [options]);

  useLayoutEffect(() => {
    if (value !== shownText.current)
      view.current?.dispatch({ changes: changeBetween(shownText.current, value) });
  }, [value]);

  // While the text is edited, the marks that are there only move with it.
  useEffect(() => {
    if (value === savedValue && shownText.current === savedValue)
      view.current?.dispatch({ effects: setGitLineMarkers.of(parseGitLineMarkers(diff)) });
  }, [diff, savedValue, value]);

  return (
    <>
      {error && (
        <Notice slim variant="plain" className="mx-2 mb-2 flex-none">
          <span className="cut block">{error}</span>
        </Notice>
      )}
      <div ref={box} className="isolate min-h-0 flex-1" />
    </>
  );
}
