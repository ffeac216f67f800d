/** Not seen, though they take room or stand between what is. */
const UNSEEN = String.raw`\p{Cc}\p{Cf}\p{Zl}\p{Zp}\u{115f}\u{1160}\u{2800}\u{3164}\u{ffa0}`;
const EMPTY_STRETCH = new RegExp(String.raw`[\s${UNSEEN}]+`, "gu");
/** Names that were copied from somewhere may hold a soft hyphen; in a command nothing may hide but what joins an emoji. */
const HIDDEN_IN_WORDS = /(?![\t\n])[\p{Cc}\p{Bidi_Control}\p{Zl}\p{Zp}]/gu;
const HIDDEN_IN_CODE = new RegExp(String.raw`(?![\t\n\u{200c}\u{200d}])[${UNSEEN}]`, "gu");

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

/**
 * For a text that a question is about, which may have been written to show only half of it: "npm test", 200 line feeds,
 * then another command.
 */
export function showHidden(text: string, { code = false } = {}): string {
  const hidden = code ? HIDDEN_IN_CODE : HIDDEN_IN_WORDS;
  return text.replaceAll("\r\n", "\n").replace(EMPTY_STRETCH, (stretch) => drawStretch(stretch, hidden));
}
