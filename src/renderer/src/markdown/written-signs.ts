import { cjkFriendlyExtension } from "micromark-extension-cjk-friendly";

type Syntax = ReturnType<typeof cjkFriendlyExtension>;
type Construct = Exclude<NonNullable<Syntax["text"]>[number], unknown[] | undefined>;

/** Where words are divided by blanks, so that a star between two letters belongs to them: "Kund*innen", "x**2". */
const LETTER = /[\p{sc=Latin}\p{sc=Cyrillic}\p{sc=Greek}\p{N}]/u;
/** What stands around one in "src/*.ts", "(*)" or "^_^". */
const ALONE = /^(?:["'/]["'/.,;:)]|\(\)|(\S)\1)$/;
/** As in "Hotel ****, Horta", or in "(1+2)*(3+4)". */
const NO_START = /^\)|[,;:!?)]$/;

/** The end of a line or of the text is no sign. */
const signOf = (code: number | null) => (code && code > 0 ? String.fromCharCode(code) : "");

/** The signs of bold and italic words, of which Chinese ones have no blanks around them. */
const { 42: attention } = cjkFriendlyExtension().text as Record<42, Construct>;
const style: Construct = {
  ...attention,
  tokenize(effects, ok, nok) {
    const before = signOf(this.previous);
    const end: typeof ok = (code) => {
      const after = signOf(code);
      const signs = this.events.at(-1)?.[1];
      const isInWord = LETTER.test(before) && LETTER.test(after);
      const isAlone = ALONE.test(before + after);
      if (signs && (isInWord || isAlone || NO_START.test(before + after))) signs._open = false;
      // Two may end within a word, as in "**S**imple".
      const isShort = signs && signs.end.offset - signs.start.offset === 1;
      if (signs && (isAlone || (isInWord && (isShort || /\d/.test(after))))) signs._close = false;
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
