import { createExtension } from "@blocknote/core";

/** The keys that reach the first words of a page. The browser itself finds none where they have a checkbox, and does nothing. */
export const pageStart = createExtension(({ editor }) => ({
  key: "page-start",
  keyboardShortcuts: {
    "Mod-a"() {
      const { commands } = editor._tiptapEditor;
      commands.setTextSelection({ from: 0, to: editor.prosemirrorState.doc.content.size });
      // Words that are selected can't end in an empty cell. In place of all, those of the first line would be. From a table
      // on, its words alone would be deleted.
      const { selection, doc } = editor.prosemirrorState;
      const hasAll = selection.to + selection.$to.depth === doc.content.size;
      return (hasAll && selection.$from.parent.type.name !== "tableParagraph") || commands.selectAll();
    },
    // The library can't divide a whole page.
    Enter: () =>
      editor.prosemirrorState.selection.from === 0 && editor._tiptapEditor.commands.deleteSelection(),
    "Mod-Home": () => editor._tiptapEditor.chain().setTextSelection(0).scrollIntoView().run(),
    "Mod-Shift-Home"() {
      const { anchor } = editor.prosemirrorState.selection;
      return editor._tiptapEditor.chain().setTextSelection({ from: anchor, to: 0 }).scrollIntoView().run();
    },
  },
}));
