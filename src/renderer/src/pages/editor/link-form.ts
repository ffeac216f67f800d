import { createExtension } from "@blocknote/core";

const FORM = ".bn-form-popover";
/** Until then the form that closes still hands the keyboard on, to the button that opened it. */
const FORM_CLOSES_MS = 50;

/** The library takes all that begins like "tel" for complete, and the address of a mail for that of a site. */
const completeAddress = (typed: string) =>
  (typed.includes(":") ? typed : `https://${typed}`).replace(/^https:\/\/(?=[^\s/@]+@[^\s/@]+$)/, "mailto:");

/** The form for the address of a link: what is typed there counts with Enter and with a press elsewhere, and Escape drops it. */
export const linkForm = createExtension(({ editor }) => {
  const { editLink } = editor;
  editor.editLink = (address, ...link) => {
    if (address === "https://") return;
    editLink.call(editor, completeAddress(address), ...link);
    // The words are still selected, and the next letter would take their place.
    const { commands, state } = editor._tiptapEditor;
    commands.setTextSelection(state.selection.to);
  };
  return {
    key: "link-form",
    mount({ dom, signal }) {
      const fieldInUse = () => dom.parentElement?.querySelector<HTMLInputElement>(`${FORM} input:focus`);
      function finish({ target }: PointerEvent) {
        const field = fieldInUse();
        if (field?.value && !field.closest(FORM)?.contains(target as Node))
          field.dispatchEvent(
            new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }),
          );
      }
      function drop({ key }: KeyboardEvent) {
        if (key === "Escape" && fieldInUse()) setTimeout(() => editor.focus(), FORM_CLOSES_MS);
      }
      window.addEventListener("pointerdown", finish, { capture: true, signal });
      window.addEventListener("keydown", drop, { capture: true, signal });
    },
  };
});
