import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { textItem } from "@shared/markdown/markdown-words";
import { partOf } from "../matching/parts";
import { joinedLines, type Line, linesOf } from "./joined-lines";
import { mergedValue } from "./merged-value";
import { linesIn, plainText, type TextLine, wholeLines } from "./text-lines";

export type Texts = [old: InlineItem[], own: InlineItem[], newer: InlineItem[]];
/** Gives the words of a line with the changes of both, or nothing if they can't stand in one. */
type JoinWords = (...words: Texts) => InlineItem[] | undefined;

/** A line that both have left there with the changes of both, or the user's and the other one. */
function joinedLine([was, mine, theirs]: [TextLine, TextLine, TextLine], joinWords: JoinWords): TextLine[] {
  const sign = mergedValue(was.sign, mine.sign, theirs.sign, () => mine.sign);
  const words: Texts = [was.items, mine.items, theirs.items];
  const joined = mergedValue<InlineItem[] | undefined>(...words, () => joinWords(...words));
  // Who has only broken the line anew says nothing else.
  const written = mine.text === was.text ? theirs : theirs.text === was.text ? mine : undefined;
  const isMeant = joined && (!written || partOf(plainText(joined)).text === written.text);
  const versions = isMeant ? [{ ...theirs, items: joined }] : written ? [written] : [theirs, mine];
  return versions.map((line) => ({ ...line, sign }));
}

/** A text that two have changed: its lines are joined as a list, and then each one that both have changed for itself. */
export function joinedText(texts: Texts, joinWords: JoinWords): InlineItem[] | undefined {
  const versions = wholeLines(texts.map(linesIn));
  const isFirst = ({ sign }: TextLine) => sign.startsWith("\n\n");
  const hasParagraphs = versions.some((lines) => lines.some(isFirst));
  // What stands below the first line of a paragraph belongs to it.
  const entriesOf = (lines: TextLine[] = [], name: string, old?: Line[]) =>
    linesOf(lines, name, old).map((line, place) => ({
      ...line,
      depth: hasParagraphs && place > 0 && !isFirst(line.part) ? 1 : 0,
    }));
  const was = entriesOf(versions[0], "old");
  const [mine, theirs] = [entriesOf(versions[1], "own", was), entriesOf(versions[2], "newer", was)];
  const lines = joinedLines(was, mine, theirs).flatMap((key) => {
    const [before, drafted, written] = [was, mine, theirs].map(
      (list) => list.find((line) => line.key === key)?.part,
    );
    if (before && drafted && written) return joinedLine([before, drafted, written], joinWords);
    return written ?? drafted ?? [];
  });
  if (lines.length > 1 && versions.every((list) => list.length < 2)) return undefined;
  return joinTexts(
    lines.flatMap(({ sign, items }, place) => [
      textItem(place > 0 ? sign : sign.replace(/^\n+/, "")),
      ...items,
    ]),
  );
}
