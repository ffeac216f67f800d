import { textItem } from "@shared/markdown/markdown-words";
import { joinedLine } from "@shared/matching/joined-line";
import { joinedText, type Texts } from "./joined-text";
import { markSteps, plainText, unmarkSteps } from "./text-parts";

/** A record's text that two have changed. Where both have put other words in one place, both lines are there. */
export function joinedField(texts: [string, string, string], isLong: boolean): string {
  if (!isLong) return joinedLine(texts) ?? texts[1];
  const versions = markSteps(texts).map((text) => [textItem(text)]) as Texts;
  const joined = joinedText(versions, (...line) => {
    const text = joinedLine(line.map(plainText).map(unmarkSteps) as [string, string, string]);
    return text === undefined ? text : [textItem(text)];
  });
  return joined ? unmarkSteps(plainText(joined)) : `${texts[2]}\n${texts[1]}`;
}

/** What a text hasn't said yet goes below it. */
export function withOthers(text: string, other: string): string {
  if (other.includes(text)) return other;
  const others = other.split("\n").filter((line) => !text.includes(line.trim()));
  return [text, others.join("\n")].filter(Boolean).join("\n\n");
}
