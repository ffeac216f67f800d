import { syntaxTree } from "@codemirror/language";
import type { EditorState } from "@codemirror/state";
import { EditorView } from "@codemirror/view";

/** Whether a mark is only a letter of the text around it, as the apostrophe in "'" is. */
function isInOtherMarks(state: EditorState, at: number, mark: string): boolean {
  const { name, from } = syntaxTree(state).resolveInner(at);
  const opening = /["'`]/.exec(state.sliceDoc(from, Math.min(from + 4, at)))?.[0];
  return /string/i.test(name) && opening !== undefined && opening !== mark;
}

/**
 * The three marks that end a text such as """ are written by themselves when it begins. The first one typed there would pass
 * all of them, and the other two would stand behind them.
 */
export const closingMarks = EditorView.inputHandler.of((view, from, to, text, insert) => {
  const { state } = view;
  if (!/^["']$/.test(text) || from !== to || state.selection.ranges.length > 1) return false;
  if (state.readOnly || view.compositionStarted) return false;
  if (state.sliceDoc(to, to + 1) !== text && isInOtherMarks(state, from, text)) {
    view.dispatch(insert());
    return true;
  }
  let [start, end] = [from, to];
  while (state.sliceDoc(start - 1, start) === text) start--;
  while (state.sliceDoc(end, end + 1) === text) end++;
  if (end === from || ![3, 6].includes(end - start)) return false;
  view.dispatch({ selection: { anchor: from + 1 }, userEvent: "select" });
  return true;
});
