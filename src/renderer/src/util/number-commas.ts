// A number field of a language that has a decimal point drops every comma, which would make 1250 of "12,50".
import type { Unsubscribe } from "@shared/util/emitter";
import { inFieldUnit } from "./number-units";

/** Also as India writes them: "1,25,000". A zero before a comma has no thousands. */
const THOUSANDS = /^[+-]?[1-9](\d{0,2}(,\d{3})+|\d?(,\d{2})+,\d{3})(\.\d*)?$/;
const DECIMAL_COMMA = /^[+-]?\d*,\d+$/;
/** "1.250" before another mark: as most of Europe writes thousands. */
const POINTS_BETWEEN_THOUSANDS = /^[+-]?[1-9]\d{0,2}(\.\d{3})+$/;
/** As "1 250" and "1'250" have them. */
const GAPS_BETWEEN_THOUSANDS = /(?<![\d.,#])[1-9]\d{0,2}(?:[\p{Zs}'’‘`´_]\d{3})+(?!\d)/gu;
const GROUP_SIZE = 3;
/** The field shows it, and says itself that this is no number. */
const UNREADABLE = "--";
/** The same behind a digit, and one Backspace takes it away. */
const MISTYPED = "-";
/** With its exponent, as spreadsheets write long ones. The point of "Fr.45" is no decimal one. */
const NUMBER = /(?:(?<![\p{L}\d.,/])[.,])?\d(?:[\d.,]*\d)?(?:e[+-]?\d+)?/giu;
/** Before a number and its currency. A dash after a label is none, nor is the hyphen of "US-Dollar 45". */
const MINUS = /(?:^\s*–|(?<!\p{L})[-−])\D*$|[-−]$/u;
/** As spreadsheets write what is less than nothing: "(850.00)", "$(850.00)". */
const CREDIT = /^\s*(\p{Sc}|[A-Z]{3})?\s*\(\s*(\p{Sc}|[A-Z]{3})?\s*$/u;
/** Typed after a letter, such as the point of "Rs. 500" and the colon of "Total: 500", these are no part of a number. */
const MARK = /[.,:/+−–-]/;
const IN_NUMBER = /[\p{Nd}'’‘`´_¼-¾⅐-⅞]/u;

/** A number with a comma or several points, as the field reads it; nothing when nobody can tell which number it is. */
export function plainNumber(text: string, isDecimalComma = false): string | undefined {
  if (isDecimalComma && DECIMAL_COMMA.test(text)) return text.replace(",", ".");
  if (THOUSANDS.test(text)) return text.replaceAll(",", "");
  const [whole = "", decimals = "", ...more] = text.split(",");
  if (POINTS_BETWEEN_THOUSANDS.test(whole) && /^\d*$/.test(decimals) && !more.length)
    return whole.replaceAll(".", "") + (decimals && `.${decimals}`);
  return DECIMAL_COMMA.test(text) ? text.replace(",", ".") : undefined;
}

/** As a Chinese keyboard writes marks and digits. */
const halfWidth = (text: string) =>
  text.replace(/[！-～]/gu, (character) => character.normalize("NFKC")).replaceAll("。", ".");

/** What a pasted text is to a number field: its one number, nothing, or what the field points to as unreadable. */
export function pastedNumber(pasted: string, isDecimalComma = false, unit?: string): string {
  const text = halfWidth(pasted)
    .replace(GAPS_BETWEEN_THOUSANDS, (number) => number.replace(/\D/g, ""))
    // "1.250,-" has no decimals, so it is more than a thousand.
    .replace(/(?<=\.\d{3})[.,:][-–—−]+(?!\s*\d)/gu, ",00");
  const numbers = [...text.matchAll(NUMBER)];
  const [{ 0: found, index } = { 0: "", index: 0 }] = numbers;
  const number = Number.isNaN(Number(found)) ? plainNumber(found, isDecimalComma) : found;
  const [before, after] = [text.slice(0, index), text.slice(index + found.length)];
  // Not even ":15" may look like a number, nor "5-", which may be less than nothing.
  const isUnclear =
    numbers.length > 1 ||
    /[¼-¾⅐-⅞]/u.test(text) ||
    /^\s*:/.test(before) ||
    /^\s*[-–−]\s*$/.test(after) ||
    CREDIT.test(before);
  if (number === undefined || isUnclear) return UNREADABLE;
  if (!number) return "";
  return inFieldUnit((MINUS.test(before) ? "-" : "") + number, after, unit) ?? UNREADABLE;
}

/** Before a decimal comma, the field takes no other than its language's own. */
const ownMinus = () => ((-1).toLocaleString(navigator.language).includes("−") ? "−" : "-");

let decimalComma: boolean | undefined;

/** Asked only once a comma comes: the first question takes the browser some 20 ms. */
function hasDecimalComma(): boolean {
  decimalComma ??= (1.5).toLocaleString(navigator.language).includes(",");
  return decimalComma;
}

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "number";

/** Nobody can tell how much a number with an unknown unit is. */
const inUnit = (field: HTMLInputElement, number: string, words: string) =>
  number && (inFieldUnit(number, words, field.dataset.unit) ?? number + MISTYPED);

// The only way to write into a field that the user can undo, and that the page takes for typing.
const insert = (text: string) => document.execCommand("insertText", false, text);

/** What stands before a mark that may turn out to stand between thousands, and the digits typed after it. */
interface Typed {
  field: HTMLInputElement;
  whole: string;
  digits: string;
  /** The same without the last character. */
  before: Typed | undefined;
}

/** Reads the commas that are typed or pasted into any number field of the page. */
export function readNumberCommas(): Unsubscribe {
  let typed: Typed | undefined;
  /** Words and signs typed before a number or behind it, which the field doesn't show. */
  let label: { field: HTMLInputElement; number: string; words: string } | undefined;

  const replace = (field: HTMLInputElement, text: string) => {
    field.select();
    insert(text);
  };

  function onMark(field: HTMLInputElement, mark: string, value: string, before: typeof typed) {
    // "1,25," is none so far, but may become "1,25,000".
    if (mark === "," && before?.field === field && before.digits.length === GROUP_SIZE - 1) {
      typed = { field, whole: before.whole + before.digits, digits: "", before };
      return insert(MISTYPED);
    }
    const isInThousands = POINTS_BETWEEN_THOUSANDS.test(value);
    const whole = isInThousands ? value.replace(".", "") : value;
    if (!/^[+-]?\d*$/.test(whole)) {
      typed = { field, whole: "", digits: "", before };
      return insert(MISTYPED);
    }
    if (isInThousands) replace(field, `${whole}.`);
    else insert(".");
    // The field takes no second mark behind the first one.
    const last = before?.field === field && !before.digits ? before.before : before;
    // After points, a comma can only stand before the decimals.
    if (!isInThousands || mark === ".") typed = { field, whole, digits: "", before: last };
  }

  /** What the field shows for a label with this character; nothing when it belongs to none. */
  function withLabel(field: HTMLInputElement, character: string, value: string): string | undefined {
    const known = label?.field === field ? label : undefined;
    const isInWord = known !== undefined && (known.number !== "" || /[\p{L}.:/-]$/u.test(known.words));
    if (IN_NUMBER.test(character) || (MARK.test(character) && !isInWord)) return;
    const isSpace = /\s/.test(character);
    if (known || !isSpace)
      label = { field, number: known?.number || value, words: (known?.words ?? "") + character };
    return isSpace ? undefined : label && inUnit(field, label.number, label.words);
  }

  function show(field: HTMLInputElement, text: string) {
    if (text !== field.value) replace(field, text);
    if (text.endsWith(MISTYPED)) field.reportValidity();
  }

  /** An input method puts a whole word behind the number, or both at once, and the field keeps the digits alone. */
  function onComposed({ target: field, data }: CompositionEvent) {
    if (!isNumberField(field) || !field.value || !/\p{L}/u.test(data)) return;
    const text = halfWidth(data);
    const digits = text.replace(/[^\d.]/g, "");
    if (digits && field.value.endsWith(digits)) {
      const whole = field.value.slice(0, -digits.length) + text;
      return show(field, pastedNumber(whole, hasDecimalComma(), field.dataset.unit));
    }
    if (IN_NUMBER.test(data)) return;
    const known = label?.field === field && label.number ? label : { number: field.value, words: "" };
    label = { field, number: known.number, words: known.words + data };
    show(field, inUnit(field, label.number, label.words));
  }

  function onBeforeInput(event: InputEvent) {
    const { target: field, data, inputType } = event;
    const before = typed;
    typed = inputType === "deleteContentBackward" ? before?.before : undefined;
    // What an input method is still composing can't be replaced.
    if (!isNumberField(field) || !data || event.isComposing) return;
    const give = (text: string) => {
      if (text === data) return;
      event.preventDefault();
      insert(text);
      if (text.startsWith(UNREADABLE)) field.reportValidity();
    };
    if (data.length > 1) {
      label = undefined;
      return give(pastedNumber(data, hasDecimalComma(), field.dataset.unit));
    }

    // What is selected gives way to what is typed.
    const value = getSelection()?.toString() ? "" : field.value;
    // The field reads wide digits itself.
    const character = /\p{Nd}/u.test(data) ? data : halfWidth(data);
    const labelled = withLabel(field, character, value);
    if (labelled === "") return give("");
    if (labelled) {
      event.preventDefault();
      return show(field, labelled);
    }
    const isDigit = /^\d$/.test(character);
    if (isDigit && label?.field === field) {
      const { number, words } = label;
      label = undefined;
      // The "30" of "1h 30" is another number.
      if (number || CREDIT.test(words)) return give(UNREADABLE + character);
      if (words.endsWith("-")) return give(`-${character}`);
    }
    // With a decimal comma, only what stands between thousands needs help.
    const isOurs = hasDecimalComma()
      ? POINTS_BETWEEN_THOUSANDS.test(value)
      : character === "," || value.includes(".");
    if (/^[,.]$/.test(character) && isOurs) {
      event.preventDefault();
      onMark(field, character, value, before);
    } else if (before?.field === field && isDigit) {
      const { whole } = before;
      const digits = before.digits + character;
      if (digits.length < GROUP_SIZE) typed = { field, whole, digits, before };
      // It stood between thousands after all. A zero before it has none.
      else if (/^[+-]?[1-9]/.test(whole) && ["", `${whole}.${before.digits}`].includes(field.value)) {
        event.preventDefault();
        replace(field, whole + digits);
      }
    } else give(/[:/¼-¾⅐-⅞]/u.test(character) ? UNREADABLE : character.replace(/[−–]/u, ownMinus));
  }

  /** Whatever may select something or move the caret: the next digit may stand anywhere. */
  function forget(event: Event) {
    const key = event instanceof KeyboardEvent ? event.key : "";
    if (/^([\d.,]|Shift|Process|Unidentified)$/.test(key)) return;
    // The input that follows tells what a Backspace takes away.
    if (key !== "Backspace") typed = undefined;
    const isText =
      event instanceof KeyboardEvent && event.key.length === 1 && !event.ctrlKey && !event.metaKey;
    if (!isText) label = undefined;
  }

  document.addEventListener("beforeinput", onBeforeInput);
  document.addEventListener("compositionend", onComposed);
  document.addEventListener("keydown", forget, true);
  document.addEventListener("pointerdown", forget, true);
  return () => {
    document.removeEventListener("beforeinput", onBeforeInput);
    document.removeEventListener("compositionend", onComposed);
    document.removeEventListener("keydown", forget, true);
    document.removeEventListener("pointerdown", forget, true);
  };
}
