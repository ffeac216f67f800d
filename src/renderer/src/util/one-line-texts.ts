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

/** What the form was opened with may be no better. A search that something is chosen from is none of its values. */
function onSubmit({ target: form }: SubmitEvent) {
  if (!(form instanceof HTMLFormElement)) return;
  for (const field of form.elements) {
    if (!isOneLine(field) || field.type === "email" || field.role === "combobox") continue;
    const text = readable(field.value).trim();
    if (text === field.value) continue;
    field.setRangeText(text, 0, field.value.length, "end");
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }
}

/** Keeps signs that can't be seen out of all fields of one line, and blanks at their ends out of what is saved. */
export function readOneLineTexts(): Unsubscribe {
  document.addEventListener("beforeinput", onBeforeInput);
  document.addEventListener("submit", onSubmit, true);
  return () => {
    document.removeEventListener("beforeinput", onBeforeInput);
    document.removeEventListener("submit", onSubmit, true);
  };
}
