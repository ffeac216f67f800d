import { cjkFriendlyExtension } from "micromark-extension-cjk-friendly";

type Syntax = ReturnType<typeof cjkFriendlyExtension>;
type Construct = Exclude<NonNullable<Syntax["text"]>[number], unknown[] | undefined>;

/** Where words are divided by blanks, a star between two letters belongs to them: "Kund*innen", "x**2". */
const IN_WORD = /^[\p{sc=Latin}\p{sc=Cyrillic}\p{sc=Greek}\p{N}]{2}$/u;
/** Chinese words have no blanks, but those around a number mean one, as in "2人*3晚". */
const BY_NUMBER = /^(?:\p{L}\d|\d\p{L})$/u;
/** What stands around one in "src/*.ts", "(*)", "^_^", "Hotel ****, Horta" or "(1+2)*(3+4)". */
export const NO_START = /^(?:["'/]["'/.]|([^\s`\p{L}\p{N}])\1|\))|[,;)、，；）。]$/u;
const NO_END = /^(?:["'/]["'/]|\(\)|([^\s`)\p{L}\p{N}])\1)$/u;
/** Two can end there, as in "**src/**: the parts". */
const NO_SINGLE_END = /^\/[.,;:)]$/;

const isWithinWord = (around: string, isSingle: boolean) =>
  IN_WORD.test(around) || (isSingle && BY_NUMBER.test(around));

/** By the letters before and behind its last sign, or its last two. Two may end within a word, as in "**S**imple". */
export function mayEndStyle(around: string, isSingle: boolean): boolean {
  if (isWithinWord(around, isSingle) && (isSingle || /\d$/.test(around))) return false;
  return !NO_END.test(around) && !(isSingle && NO_SINGLE_END.test(around));
}

/** The end of a line or of the text is no sign. */
const signOf = (code: number | null) => (code && code > 0 ? String.fromCharCode(code) : "");

/** The signs of bold and italic words, of which Chinese ones have no blanks around them. */
const { 42: attention } = cjkFriendlyExtension().text as Record<42, Construct>;
const style: Construct = {
  ...attention,
  tokenize(effects, ok, nok) {
    const before = signOf(this.previous);
    const end: typeof ok = (code) => {
      const around = before + signOf(code);
      const signs = this.events.at(-1)?.[1];
      if (!signs) return ok(code);
      const isSingle = signs.end.offset - signs.start.offset === 1;
      if (isWithinWord(around, isSingle) || NO_START.test(around)) signs._open = false;
      if (!mayEndStyle(around, isSingle)) signs._close = false;
      return ok(code);
    };
    return attention.tokenize.call(this, effects, end, nok);
  },
};

/** Which signs of a text mean something, and which are only written in it. */
export const writtenSigns: Syntax = {
  text: { 42: style, 95: style },
  insideSpan: { null: [attention] },
  // Words and signs can follow an address without a blank.
  disable: { null: ["protocolAutolink", "wwwAutolink"] },
};
