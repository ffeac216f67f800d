import { BlockNoteView } from "@blocknote/ariakit";
import { BlockNoteEditor, type PartialBlock } from "@blocknote/core";
import { type ComponentType, createElement } from "react";
import { createRoot } from "react-dom/client";

/** The library's editor as it comes, over the window. */
export function open(blocks: PartialBlock[]): void {
  const box = document.body.appendChild(document.createElement("div"));
  box.id = "bare-page-editor";
  box.style.cssText = "position: fixed; inset: 0 0 0 40%; z-index: 99; overflow: auto";
  const editor = BlockNoteEditor.create({ initialContent: blocks });
  // Its own type asks for a schema of every possible block.
  const View = BlockNoteView as ComponentType<{ editor: typeof editor }>;
  createRoot(box).render(createElement(View, { editor }));
}
