import { createExtension } from "@blocknote/core";

/** Until then the menu that changed the page still has the keyboard. */
const MENU_CLOSES_MS = 50;

/** A block that is deleted from its menu takes the keyboard with it: the next words, and the keys that save, would do nothing. */
export const keepKeyboard = createExtension(({ editor }) => ({
  key: "keep-keyboard",
  mount() {
    const { _tiptapEditor: view } = editor;
    let timer: ReturnType<typeof setTimeout> | undefined;
    function goOn() {
      clearTimeout(timer);
      timer = setTimeout(() => document.activeElement === document.body && editor.focus(), MENU_CLOSES_MS);
    }
    view.on("update", goOn);
    return () => {
      clearTimeout(timer);
      view.off("update", goOn);
    };
  },
}));
