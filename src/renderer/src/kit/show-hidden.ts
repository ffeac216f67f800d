/** Not seen, or seen as the same sign as many others, though they take room or stand between what is. */
const UNSEEN = String.raw`\p{C}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u{2800}\u{fffc}`;
/** Letters whose shape tells of a joiner after them: those of Arabic, and Indic ones without their vowel. */
const JOINING = String.raw`[\p{Script_Extensions=Arabic}\u{94d}\u{9cd}\u{a4d}\u{acd}\u{b4d}\u{bcd}\u{c4d}\u{ccd}\u{d4d}\u{dca}]`;
/** A pictograph drawn like a letter, without colours. */
const PLAIN_PICTOGRAPH = String.raw`[\p{Extended_Pictographic}--\p{Cn}]\u{fe0e}`;
/** Phones ask for colours also where an emoji has them anyway. */
const EMOJI = String.raw`\p{RGI_Emoji}(?:(?<!\u{fe0f})\u{fe0f})?`;
/** Persian sets an ending apart also from a number or a quotation, as in "5-day". */
const BEFORE_ENDING = String.raw`\u{200c}(?<=[\p{N}\p{Pe}\p{Pf}].)(?=[\p{L}&&\p{Script=Arabic}])`;
/** What belongs to an emoji is seen in it. */
const SEEN_OR_EMPTY_STRETCH = new RegExp(
  String.raw`(?<seen>${PLAIN_PICTOGRAPH}|${EMOJI}|[\u{200c}\u{200d}](?<=${JOINING}.)|${BEFORE_ENDING})|[\s${UNSEEN}]+`,
  "gv",
);
/** Names that were copied from somewhere may hold a space of another width; in a command nothing may hide. */
const HIDDEN_IN_WORDS =
  /(?![\t\n])[\p{Cc}\p{Cs}\p{Co}\p{Cn}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u{fff9}-\u{fffc}]/gu;
const HIDDEN_IN_CODE = new RegExp(String.raw`(?![\t\n])[${UNSEEN}]`, "gu");
/** Where a word may be broken, and how its letters join. No word has such a mark on both sides of a letter. */
const WITHIN_WORD = /^[\u{ad}\u{200c}\u{200d}]$/u;
const LETTER_BEFORE = /(?<![\u{ad}\u{200c}\u{200d}])[\p{L}\p{M}]$/u;
const LETTER_AFTER = /^[\p{L}\p{M}](?![\u{ad}\u{200c}\u{200d}])/u;

const LONGEST_STRETCH = 60;
const MOST_LINE_BREAKS = 5;
/** Blanks of several kinds in turns could spell out anything. */
const LONGEST_MIXED_GAP = 3;
/** An indent, or blanks of one kind. */
const EVEN_GAP = /^(?:\t* *|(.)\1*)$/u;
const SIGNS = new Map([
  ["\n", "⏎"],
  ["\t", "⇥"],
  [" ", "␣"],
]);

const codeOf = (character: string) => `\\u{${character.codePointAt(0)?.toString(16)}}`;

function isOdd(stretch: string, hidden: RegExp): boolean {
  if (stretch.length <= LONGEST_MIXED_GAP) return false;
  const gaps = stretch.replace(hidden, "").split("\n");
  return (
    stretch.length > LONGEST_STRETCH ||
    gaps.length > MOST_LINE_BREAKS + 1 ||
    gaps.some((gap) => gap.length > LONGEST_MIXED_GAP && !EVEN_GAP.test(gap))
  );
}

function countsIn(stretch: string): string {
  const counts = new Map<string, number>();
  for (const character of stretch) counts.set(character, (counts.get(character) ?? 0) + 1);
  const signs = Array.from(
    counts,
    ([character, count]) => `${SIGNS.get(character) ?? codeOf(character)} × ${count}`,
  );
  return ` ${signs.join(" ")}\n`;
}

/** A soft hyphen or joiner that stands alone between letters. */
const isPartOfWord = (stretch: string, at: number, text: string) =>
  WITHIN_WORD.test(stretch) &&
  LETTER_BEFORE.test(text.slice(Math.max(0, at - 3), at)) &&
  LETTER_AFTER.test(text.slice(at + 1, at + 4));

/**
 * For a text that a question is about, which may have been written to show only half of it: "npm test", 200 line feeds,
 * then another command.
 */
export function showHidden(text: string, { code = false, editable = false } = {}): string {
  const hidden = code ? HIDDEN_IN_CODE : HIDDEN_IN_WORDS;
  // Blanks stay in a text that the user may go on with.
  const draw = (stretch: string) =>
    editable || !isOdd(stretch, hidden) ? stretch.replace(hidden, codeOf) : countsIn(stretch);
  return text
    .replaceAll("\r\n", "\n")
    .replace(SEEN_OR_EMPTY_STRETCH, (found, seen, at, whole) =>
      seen || isPartOfWord(found, at, whole) ? found : draw(found),
    );
}
