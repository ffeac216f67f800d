import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { textItem } from "@shared/markdown/markdown-words";
import { joinedLines, linesOf } from "./joined-lines";
import { mergedValue } from "./merged-value";
import { DASH, LEAD, partsIn, type TextPart, textPart } from "./text-parts";
import { wholeParts } from "./whole-parts";

export type Texts = [old: InlineItem[], own: InlineItem[], newer: InlineItem[]];
/** Gives a text with the changes of both, or nothing if they can't stand in one. */
type Join = (...texts: Texts) => InlineItem[] | undefined;

const startOf = ([first]: InlineItem[], pattern: RegExp) =>
  (first?.type === "text" && pattern.exec(first.text)?.[0]) || "";

/** The line with these signs in place of its first ones. */
function withStart(line: InlineItem[], start: string, length = 0): InlineItem[] {
  const [first, ...others] = line;
  if (first?.type !== "text") return [textItem(start), ...line];
  return [{ ...first, text: start + first.text.slice(length) }, ...others];
}

/** A dash that only one has put before a line is none of its words, nor is the number of what is a step or item in each text. */
function joinedBehindLead(texts: Texts, joinWords: Join): InlineItem[] | undefined {
  const lead = texts.every((line) => startOf(line, LEAD)) ? LEAD : DASH;
  const leads = texts.map((line) => startOf(line, lead)) as [string, string, string];
  const words = texts.map((line, version) => withStart(line, "", leads[version]?.length)) as Texts;
  const joined = mergedValue<InlineItem[] | undefined>(...words, () => joinWords(...words));
  return (
    joined &&
    withStart(
      joined,
      mergedValue(...leads, () => leads[1]),
    )
  );
}

/** Who adds a step gives another number to those below it. */
const withoutNumber = ({ text }: TextPart) => text.replace(/^\d+[.)]/, "");

/** What both have left there with the changes of both, or the user's and the other one. */
function joinedPart([was, mine, theirs]: [TextPart, TextPart, TextPart], join: Join): TextPart[] {
  const breaks = mergedValue(was.breaks, mine.breaks, theirs.breaks, () => mine.breaks);
  const texts: Texts = [was.items, mine.items, theirs.items];
  const items = mergedValue<InlineItem[] | undefined>(...texts, () => join(...texts));
  const joined = items && textPart([{ breaks, items }]);
  // Who has only broken it anew says nothing else.
  const written = mine.text === was.text ? theirs : theirs.text === was.text ? mine : undefined;
  if (joined && (!written || withoutNumber(joined) === withoutNumber(written))) return [joined];
  const versions = written ? [written] : [theirs, mine];
  return versions.map((part) => ({ ...part, breaks }));
}

/** The parts of a text are joined as a list, and then each one that both have changed for itself. */
function joinedParts(texts: Texts, what: "lines" | "paragraphs", join: Join): InlineItem[] | undefined {
  const versions = wholeParts(texts.map((text) => partsIn(text, what)));
  const was = linesOf(versions[0] ?? [], "old");
  const [mine, theirs] = [linesOf(versions[1] ?? [], "own", was), linesOf(versions[2] ?? [], "newer", was)];
  const parts = joinedLines(was, mine, theirs).flatMap((key) => {
    const [before, drafted, written] = [was, mine, theirs].map(
      (list) => list.find((line) => line.key === key)?.part,
    );
    if (before && drafted && written) return joinedPart([before, drafted, written], join);
    return written ?? drafted ?? [];
  });
  if (parts.length > 1 && versions.every((list) => list.length < 2)) return undefined;
  return joinTexts(parts.flatMap(({ breaks, items }, n) => (n > 0 ? [textItem(breaks), ...items] : items)));
}

/** A text that two have changed, paragraph by paragraph and line by line. */
export const joinedText = (texts: Texts, joinWords: Join) =>
  joinedParts(texts, "paragraphs", (...paragraphs) =>
    joinedParts(paragraphs, "lines", (...lines) => joinedBehindLead(lines, joinWords)),
  );
