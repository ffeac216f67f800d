/*
 * Builds a plain CodeMirror editor in the page, waits for its paint and removes it again, which
 * gives a baseline without any code of the app.
 */
import { javascript } from "@codemirror/lang-javascript";
import { defaultHighlightStyle, syntaxHighlighting } from "@codemirror/language";
import { EditorView, lineNumbers } from "@codemirror/view";

/** The time that the library alone takes to paint a coloured, numbered text. */
export async function open(doc: string): Promise<number> {
  // Starting in a frame callback gives the runs the same place in the frame.
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  const box = EditorView.theme({
    "&": { position: "fixed !important", top: 0, width: "400px", height: "320px" },
  });
  const colours = [javascript({ typescript: true }), syntaxHighlighting(defaultHighlightStyle)];
  const view = new EditorView({
    doc,
    parent: document.body,
    extensions: [lineNumbers(), colours, EditorView.lineWrapping, box],
  });
  await new Promise(requestAnimationFrame);
  // The frame callback comes before the paint, the timeout after it.
  await new Promise((resolve) => setTimeout(resolve));
  const ms = performance.now() - start;
  view.destroy();
  return ms;
}
