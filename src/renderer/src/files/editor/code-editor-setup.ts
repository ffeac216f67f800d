import {
  autocompletion,
  closeBrackets,
  closeBracketsKeymap,
  completionKeymap,
} from "@codemirror/autocomplete";
import { defaultKeymap, history, historyKeymap } from "@codemirror/commands";
import {
  bracketMatching,
  defaultHighlightStyle,
  foldGutter,
  foldKeymap,
  indentOnInput,
  syntaxHighlighting,
} from "@codemirror/language";
import {
  highlightSelectionMatches,
  SearchQuery,
  search,
  searchKeymap,
  setSearchQuery,
} from "@codemirror/search";
import { EditorState, type Extension } from "@codemirror/state";
import {
  crosshairCursor,
  drawSelection,
  dropCursor,
  highlightActiveLine,
  highlightActiveLineGutter,
  highlightSpecialChars,
  keymap,
  lineNumbers,
  rectangularSelection,
} from "@codemirror/view";
import { t } from "@shared/i18n/translate";
import type { TFunction } from "i18next";
import { closingMarks } from "./closing-marks";

function foldMarker(open: boolean): HTMLElement {
  const marker = document.createElement("span");
  marker.className = open ? "cm-fold-marker" : "cm-fold-marker cm-folded";
  marker.dataset.tooltip = t(open ? "files.editor.fold" : "files.editor.unfold");
  return marker;
}

/** A "\n" means what it does in code. It stands for a line end only where several lines are selected, or in a regexp. */
const searchAsWritten = EditorState.transactionExtender.of(({ effects, startState: { doc, selection } }) => {
  const query = effects.find((effect) => effect.is(setSearchQuery))?.value as SearchQuery | undefined;
  if (!query || query.regexp) return null;
  const { from, to } = selection.main;
  const literal = to <= doc.lineAt(from).to;
  const text = query.search.replaceAll("\n", "\\n");
  return { effects: setSearchQuery.of(new SearchQuery({ ...query, search: text, literal })) };
});

/** Not the library's ready-made set: its lint keys would take the model selector's shortcut. */
export const codeEditorSetup: Extension = [
  lineNumbers(),
  highlightActiveLineGutter(),
  highlightSpecialChars(),
  history(),
  foldGutter({ markerDOM: foldMarker }),
  drawSelection(),
  dropCursor(),
  EditorState.allowMultipleSelections.of(true),
  indentOnInput(),
  syntaxHighlighting(defaultHighlightStyle, { fallback: true }),
  bracketMatching(),
  closingMarks,
  closeBrackets(),
  // With an option chosen at once, Enter after "import time" would write "TimeoutError" in place of a new line.
  autocompletion({ icons: false, selectOnOpen: false }),
  rectangularSelection(),
  crosshairCursor(),
  highlightActiveLine(),
  highlightSelectionMatches(),
  search(),
  searchAsWritten,
  keymap.of([
    ...closeBracketsKeymap,
    ...defaultKeymap,
    ...searchKeymap,
    ...historyKeymap,
    ...foldKeymap,
    ...completionKeymap,
  ]),
];

/** The words of the library's own panels. */
export function editorPhrases(t: TFunction): Extension {
  return EditorState.phrases.of({
    Find: t("files.editor.find"),
    Replace: t("files.editor.replaceWith"),
    next: t("files.editor.next"),
    previous: t("files.editor.previous"),
    all: t("files.editor.all"),
    "match case": t("files.editor.matchCase"),
    regexp: t("files.editor.regexp"),
    "by word": t("files.editor.byWord"),
    replace: t("files.editor.replace"),
    "replace all": t("files.editor.replaceAll"),
    "Go to line": t("files.editor.goToLine"),
    go: t("files.editor.go"),
    unfold: t("files.editor.unfold"),
    close: t("common.close"),
  });
}
