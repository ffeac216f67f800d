import { EditorView } from "@codemirror/view";

/**
 * The three marks that end a text such as """ are written by themselves when it begins. The first one typed there would pass
 * all of them, and the other two would stand behind them.
 */
export const closingMarks = EditorView.inputHandler.of((view, from, to, text) => {
  const { state } = view;
  if (!/^["']$/.test(text) || from !== to || state.selection.ranges.length > 1) return false;
  let [start, end] = [from, to];
  while (state.sliceDoc(start - 1, start) === text) start--;
  while (state.sliceDoc(end, end + 1) === text) end++;
  if (end === from || ![3, 6].includes(end - start)) return false;
  view.dispatch({ selection: { anchor: from + 1 }, userEvent: "select" });
  return true;
});
