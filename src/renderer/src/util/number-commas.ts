// A number field of a language that has a decimal point drops every comma, which would make 1250 of "12,50".
import type { Unsubscribe } from "@shared/util/emitter";

const THOUSANDS = /^[+-]?\d{1,3}(,\d{3})+(\.\d*)?$/;
const DECIMAL_COMMA = /^[+-]?\d*,\d+$/;
/** "1.250" before another mark: as most of Europe writes thousands. */
const POINTS_BETWEEN_THOUSANDS = /^[+-]?[1-9]\d{0,2}(\.\d{3})+$/;
const GROUP_SIZE = 3;
/** In the middle of a number the field shows it, and says itself that this is none. */
const UNREADABLE = "-";
/** As print and a Chinese keyboard have it. A dash after a label is none. */
const MINUS = /[−－]|^\s*–|(?<=\d)–/gu;

/** A number with a comma or several points, as the field reads it; nothing when nobody can tell which number it is. */
export function plainNumber(text: string, isDecimalComma = false): string | undefined {
  if (isDecimalComma && DECIMAL_COMMA.test(text)) return text.replace(",", ".");
  if (THOUSANDS.test(text)) return text.replaceAll(",", "");
  const [whole = "", decimals = "", ...more] = text.split(",");
  if (POINTS_BETWEEN_THOUSANDS.test(whole) && /^\d*$/.test(decimals) && !more.length)
    return whole.replaceAll(".", "") + (decimals && `.${decimals}`);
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
  /** What stands before a mark that may turn out to stand between thousands, and the digits typed after it. */
  let typed: { field: HTMLInputElement; whole: string; digits: string } | undefined;
  /** Has a letter after its number, which it doesn't show. The "30" of "1h 30" is another number. */
  let withUnit: HTMLInputElement | undefined;

  const replace = (field: HTMLInputElement, text: string) => {
    field.select();
    insert(text);
  };

  function onMark(field: HTMLInputElement, mark: string, value: string) {
    const isInThousands = POINTS_BETWEEN_THOUSANDS.test(value);
    const whole = isInThousands ? value.replace(".", "") : value;
    if (!/^[+-]?\d*$/.test(whole)) return insert(UNREADABLE);
    if (isInThousands) replace(field, `${whole}.`);
    else insert(".");
    // After points, a comma can only stand before the decimals.
    if (!isInThousands || mark === ".") typed = { field, whole, digits: "" };
  }

  function onBeforeInput(event: InputEvent) {
    const { target: field } = event;
    // As a Chinese keyboard writes them. A time such as "0:15" is no number, and not even ":15" may look like one, nor
    // "1/2" like 12, or "1½" like 1; the field drops a label such as "Total: " by itself.
    const data = event.data
      ?.replaceAll("，", ",")
      .replaceAll("。", ".")
      // That of "Fr. 45.50" is no decimal point, "45.-" has no decimals, and a sentence may end with a price.
      .replace(/(?<=\.\d{3}),[-–—−]+(?!\s*\d)/gu, ",00")
      .replace(/(?<=[\p{L}/])\.|(?<=\d.*)[.,]\s*$|(?<=\d)[.,][-–—−]+(?!\s*\d)/gu, "")
      // The field drops another minus than its language's own.
      .replace(MINUS, () => ((-1).toLocaleString(navigator.language).includes("−") ? "−" : "-"))
      .replace(/(?<!\p{L})[:：]|^\/$|(?<=\d)\/(?=\d)|[¼½¾⅓⅔]/gu, UNREADABLE + UNREADABLE)
      .replace(/(?<=\d\s*)(?!e\d)\p{L}+(?=\s*\d)/giu, UNREADABLE + UNREADABLE)
      // The field would keep the "E" of "300 EUR", as that of "3e5".
      .replace(/\p{L}{2,}/gu, "");
    const before = typed;
    typed = undefined;
    if (!(field instanceof HTMLInputElement) || field.type !== "number" || !data) return;
    // What is selected gives way to what is typed.
    const value = getSelection()?.toString() ? "" : field.value;
    if (withUnit === field && /^\d$/.test(data)) {
      withUnit = undefined;
      event.preventDefault();
      return insert(UNREADABLE + UNREADABLE + data);
    }
    if (data !== " ") withUnit = value && /^(?!e)\p{L}$/iu.test(data) ? field : undefined;

    // With a decimal comma, only what stands between thousands needs help.
    const isOurs = hasDecimalComma()
      ? POINTS_BETWEEN_THOUSANDS.test(value)
      : data === "," || value.includes(".");
    if (/^[,.]$/.test(data) && isOurs) {
      event.preventDefault();
      onMark(field, data, value);
    } else if (/.,|,.|\..*\./.test(data)) {
      event.preventDefault();
      // As the field itself drops what stands around a number without commas, such as its currency.
      const number = plainNumber(data.replace(/[^\d.,+-]|^\+/g, ""), hasDecimalComma());
      if (number) insert(number);
    } else if (before?.field === field && /^\d$/.test(data)) {
      const { whole } = before;
      const digits = before.digits + data;
      if (digits.length < GROUP_SIZE) typed = { field, whole, digits };
      // It stood between thousands after all. A zero before it has none.
      else if (/^[+-]?[1-9]/.test(whole) && field.value === `${whole}.${before.digits}`) {
        event.preventDefault();
        replace(field, whole + digits);
      }
    } else if (data !== event.data) {
      event.preventDefault();
      insert(data);
    }
  }

  /** Whatever may select something or move the caret: the next digit may stand anywhere. */
  function forget(event: Event) {
    if (event instanceof KeyboardEvent && /^([\d.,]|Shift|Process|Unidentified)$/.test(event.key)) return;
    typed = undefined;
    const isText =
      event instanceof KeyboardEvent && event.key.length === 1 && !event.ctrlKey && !event.metaKey;
    if (!isText) withUnit = undefined;
  }

  document.addEventListener("beforeinput", onBeforeInput);
  document.addEventListener("keydown", forget, true);
  document.addEventListener("pointerdown", forget, true);
  return () => {
    document.removeEventListener("beforeinput", onBeforeInput);
    document.removeEventListener("keydown", forget, true);
    document.removeEventListener("pointerdown", forget, true);
  };
}
