import { createExtension } from "@blocknote/core";

/** The keys that reach the first words of a page. The browser itself finds none where they have a checkbox, and does nothing. */
export const pageStart = createExtension(({ editor }) => ({
  key: "page-start",
  keyboardShortcuts: {
    "Mod-a"() {
      const { commands } = editor._tiptapEditor;
      commands.setTextSelection({ from: 0, to: editor.prosemirrorState.doc.content.size });
      // Words that are selected can't end in an empty cell. In place of all, those of the first line would be.
      const { selection, doc } = editor.prosemirrorState;
      return selection.to + selection.$to.depth === doc.content.size || commands.selectAll();
    },
    "Mod-Home": () => editor._tiptapEditor.chain().setTextSelection(0).scrollIntoView().run(),
    "Mod-Shift-Home"() {
      const { anchor } = editor.prosemirrorState.selection;
      return editor._tiptapEditor.chain().setTextSelection({ from: anchor, to: 0 }).scrollIntoView().run();
    },
  },
}));
