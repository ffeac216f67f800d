import { useLayoutEffect, useRef } from "react";
import { typeAnew } from "./type-anew";

/** The first field of a form, or its first button where it has none. */
export function firstControl(form: ParentNode): HTMLElement | null {
  const first = (selector: string) => form.querySelector<HTMLElement>(selector);
  return (
    first(":is(input, select, textarea):not(:disabled, [type=hidden])") ?? first("button:not(:disabled)")
  );
}

/** A link only where the form needs it. */
const TEXT_FIELDS = "textarea, input:is(:not([type]), [type=text], [type=number], [type=url]:required)";

/** Only there can keys be meant for it: they would change a choice or a day. What a disclosure holds is not needed at first. */
const firstTextField = (form: ParentNode) =>
  [...form.querySelectorAll<HTMLElement>(TEXT_FIELDS)].find(
    (field) => !field.matches(":disabled, [role=combobox]") && !field.closest("details"),
  );

function firstIn(marked: HTMLElement | null) {
  if (!(marked instanceof HTMLFormElement)) return marked;
  return marked.dataset.autofocus === "text" ? firstTextField(marked) : firstControl(marked);
}

/** What nobody has typed; also an amount, and what has no room for more, such as a currency. */
const isTypedAnew = ({ dataset, type, value, maxLength }: HTMLInputElement, isForText: boolean) =>
  "madeUp" in dataset || (isForText && (type === "number" || value.length === maxLength));

/**
 * Props for a popup: the first focus goes to its `data-autofocus` element, or into the form that is marked so, else to
 * the popup itself. In a form marked with "text" it goes to the first field for words or an amount, however late that comes.
 * Never to just any button: a question can open while the user types, and the next Enter would answer it.
 */
export function useFirstFocus() {
  const ref = useRef<HTMLDivElement>(null);
  const awaitsField = useRef(false);
  const stopWaiting = () => {
    awaitsField.current = false;
  };

  /** Focuses by itself: the library would wait for the next frame, and what is typed until then would go astray. */
  function focusFirst(popup: HTMLElement) {
    const marked = popup.querySelector<HTMLElement>("[data-autofocus]");
    const first = firstIn(marked);
    awaitsField.current = !first && marked !== null;
    if (first) first.focus();
    else popup.focus({ preventScroll: true });
    const isForText = marked?.dataset.autofocus === "text";
    if (first instanceof HTMLInputElement && isTypedAnew(first, isForText)) typeAnew(first);
    // What a name or a note says already goes on.
    else if (first instanceof HTMLTextAreaElement || (isForText && first instanceof HTMLInputElement))
      first.setSelectionRange(first.value.length, first.value.length);
  }

  useLayoutEffect(() => {
    const popup = ref.current;
    if (awaitsField.current && popup && popup === document.activeElement) focusFirst(popup);
  });

  return {
    ref,
    initialFocus() {
      const popup = ref.current;
      if (popup && !popup.contains(document.activeElement)) focusFirst(popup);
      return false;
    },
    // Who has begun to do something else goes on with it. A dialog keeps back the rest of the double click that opened it.
    onKeyDown: stopWaiting,
    onMouseDown: stopWaiting,
  };
}
