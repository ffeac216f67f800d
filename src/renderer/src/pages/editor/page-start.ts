import { createExtension } from "@blocknote/core";

/** The keys that reach the first words of a page. The browser itself finds none where they have a checkbox, and does nothing. */
export const pageStart = createExtension(({ editor }) => ({
  key: "page-start",
  keyboardShortcuts: {
    "Mod-a": () =>
      editor._tiptapEditor.commands.setTextSelection({
        from: 0,
        to: editor.prosemirrorState.doc.content.size,
      }),
    "Mod-Home": () => editor._tiptapEditor.chain().setTextSelection(0).scrollIntoView().run(),
    "Mod-Shift-Home"() {
      const { anchor } = editor.prosemirrorState.selection;
      return editor._tiptapEditor.chain().setTextSelection({ from: anchor, to: 0 }).scrollIntoView().run();
    },
  },
}));
