import type { Unsubscribe } from "@shared/util/emitter";
import { runInsertCommand } from "./insert-command";

/** Out of a spreadsheet or a web page. Nobody sees them, nor finds a name with one. */
const ODD_BLANKS = /[\t\u00a0\u2007\u202f]/g;
/** Telephones put them around numbers. */
const DIRECTION_SIGNS = /\p{Bidi_Control}/gu;

const readable = (text: string) => text.replace(ODD_BLANKS, " ").replace(DIRECTION_SIGNS, "");

/** Those of the kit, which hold names and what is searched by name. Text within code and conversations is found as it stands. */
const isOneLine = (target: unknown): target is HTMLInputElement =>
  target instanceof HTMLInputElement &&
  /^(text|search|tel|url|email)$/.test(target.type) &&
  target.closest(".field, .query, [data-title]") !== null;

function onBeforeInput(event: InputEvent) {
  const { target: field, data } = event;
  if (!isOneLine(field) || !data || event.isComposing) return;
  const selected = Number(field.selectionEnd) - Number(field.selectionStart);
  // A blank that is typed parts two words, sooner or later. One that comes with the whole text doesn't.
  const isWhole = data.length > 1 && selected === field.value.length;
  const text = isWhole ? readable(data).trim() : readable(data);
  if (text === data) return;
  event.preventDefault();
  runInsertCommand(text);
}

function tidy(field: HTMLInputElement) {
  const text = readable(field.value).trim();
  // The browser itself keeps the ends out of an address. A search that something is chosen from would begin anew.
  if (text === field.value || field.matches("[type=email], [role=combobox]")) return;
  field.setRangeText(text, 0, field.value.length, "end");
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/** The user leaves what they have entered, or sends it. What nobody has touched stays as somebody else may change it. */
function onChange({ target: field }: Event) {
  // The browser also says so of a field that goes with its form, and to somebody who looks up the next word in another window.
  queueMicrotask(() => {
    if (isOneLine(field) && field.isConnected && document.hasFocus()) tidy(field);
  });
}

/** Keeps signs that can't be seen out of all fields of one line, and blanks at their ends out of what is saved. */
export function readOneLineTexts(): Unsubscribe {
  document.addEventListener("beforeinput", onBeforeInput);
  document.addEventListener("change", onChange, true);
  return () => {
    document.removeEventListener("beforeinput", onBeforeInput);
    document.removeEventListener("change", onChange, true);
  };
}
