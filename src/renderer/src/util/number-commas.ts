// A number field of a language that has a decimal point drops every comma, which would make 1250 of "12,50".
import type { Unsubscribe } from "@shared/util/emitter";

const THOUSANDS = /^[+-]?\d{1,3}(,\d{3})+(\.\d*)?$/;
const DECIMAL_COMMA = /^[+-]?\d*,\d+$/;
const GROUP_SIZE = 3;

/** The same number without its commas; nothing when nobody can tell which number it is. */
export function withoutCommas(text: string): string | undefined {
  if (THOUSANDS.test(text)) return text.replaceAll(",", "");
  return DECIMAL_COMMA.test(text) ? text.replace(",", ".") : undefined;
}

let decimalComma: boolean | undefined;

/** Asked only once a comma comes: the first question takes the browser some 20 ms. */
function hasDecimalComma(): boolean {
  decimalComma ??= (1.5).toLocaleString(navigator.language).includes(",");
  return decimalComma;
}

// The only way to write into a field that the user can undo, and that the page takes for typing.
const insert = (text: string) => document.execCommand("insertText", false, text);

/** Reads the commas that are typed or pasted into any number field of the page. */
export function readNumberCommas(): Unsubscribe {
  /** What stands before a comma that was just typed, and the digits after it. */
  let typed: { field: HTMLInputElement; whole: string; digits: string } | undefined;

  function onBeforeInput(event: InputEvent) {
    const { target: field, data } = event;
    const before = typed;
    typed = undefined;
    if (!(field instanceof HTMLInputElement) || field.type !== "number" || !data) return;
    if (data.includes(",") && hasDecimalComma()) return;

    if (data === ",") {
      event.preventDefault();
      if (!/^[+-]?\d*$/.test(field.value)) return;
      const whole = field.value;
      insert(".");
      typed = { field, whole, digits: "" };
    } else if (data.includes(",")) {
      event.preventDefault();
      const number = withoutCommas(data.trim());
      if (number) insert(number);
    } else if (before?.field === field && /^\d$/.test(data)) {
      const { whole } = before;
      const digits = before.digits + data;
      if (digits.length < GROUP_SIZE) typed = { field, whole, digits };
      // It was a comma between thousands after all. A zero before it has none.
      else if (/^[+-]?[1-9]/.test(whole) && field.value === `${whole}.${before.digits}`) {
        event.preventDefault();
        field.select();
        insert(whole + digits);
      }
    }
  }

  document.addEventListener("beforeinput", onBeforeInput);
  return () => document.removeEventListener("beforeinput", onBeforeInput);
}
