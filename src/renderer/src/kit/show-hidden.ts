/** Not seen, though they take room or stand between what is. */
const UNSEEN = String.raw`\p{Cc}\p{Cf}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u{2800}`;
/** What belongs to an emoji is seen in it. */
const EMOJI_OR_EMPTY_STRETCH = new RegExp(String.raw`\p{RGI_Emoji}|[\s${UNSEEN}]+`, "gv");
/** Names that were copied from somewhere may hold a space of another width; in a command nothing may hide. */
const HIDDEN_IN_WORDS = /(?![\t\n])[\p{Cc}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}]/gu;
const HIDDEN_IN_CODE = new RegExp(String.raw`(?![\t\n])[${UNSEEN}]`, "gu");
/** Where a word may be broken, and how its letters join. */
const WITHIN_WORD = /^[\u{ad}\u{200c}\u{200d}]$/u;
const LETTER_BEFORE = /[\p{L}\p{M}]$/u;
const LETTER_AFTER = /^[\p{L}\p{M}]/u;

const LONGEST_STRETCH = 60;
const MOST_LINE_BREAKS = 5;
const SIGNS = new Map([
  ["\n", "⏎"],
  ["\t", "⇥"],
  [" ", "␣"],
]);

const codeOf = (character: string) => `\\u{${character.codePointAt(0)?.toString(16)}}`;

function drawStretch(stretch: string, hidden: RegExp): string {
  const counts = new Map<string, number>();
  for (const character of stretch) counts.set(character, (counts.get(character) ?? 0) + 1);
  const isLong = stretch.length > LONGEST_STRETCH || (counts.get("\n") ?? 0) > MOST_LINE_BREAKS;
  if (!isLong) return stretch.replace(hidden, codeOf);
  const signs = Array.from(
    counts,
    ([character, count]) => `${SIGNS.get(character) ?? codeOf(character)} × ${count}`,
  );
  return ` ${signs.join(" ")}\n`;
}

/** A soft hyphen or joiner that stands alone between letters. */
const isPartOfWord = (stretch: string, at: number, text: string) =>
  WITHIN_WORD.test(stretch) &&
  LETTER_BEFORE.test(text.slice(Math.max(0, at - 2), at)) &&
  LETTER_AFTER.test(text.slice(at + 1, at + 3));

/**
 * For a text that a question is about, which may have been written to show only half of it: "npm test", 200 line feeds,
 * then another command.
 */
export function showHidden(text: string, { code = false } = {}): string {
  const hidden = code ? HIDDEN_IN_CODE : HIDDEN_IN_WORDS;
  return text.replaceAll("\r\n", "\n").replace(EMOJI_OR_EMPTY_STRETCH, (found, at, whole) => {
    const isEmoji = !/^[\s\p{C}\p{Z}\p{Default_Ignorable_Code_Point}\u{2800}]/u.test(found);
    return isEmoji || isPartOfWord(found, at, whole) ? found : drawStretch(found, hidden);
  });
}
