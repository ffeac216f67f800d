/** More than any writing puts on one character. */
const PILED_MARKS = /([\p{M}\p{Cf}]{16})[\p{M}\p{Cf}]+/gu;

/** The browser takes minutes to lay out thousands of accents on one letter. */
export const withoutPiledMarks = (text: string): string => text.replace(PILED_MARKS, "$1");
