import type { InlineItem } from "./page-document";

const lookOf = ({ styles }: Extract<InlineItem, { type: "text" }>) =>
  Object.entries(styles)
    .filter(([, value]) => value && value !== "default")
    .sort(([one], [other]) => (one < other ? -1 : 1));

/** The same line with the texts of one look as one, and without empty ones: nobody sees how a text is divided. */
export function joinTexts<Item extends InlineItem>(items: Item[]): Item[] {
  const joined: Item[] = [];
  for (const item of items) {
    if (item.type !== "text") {
      joined.push(item);
      continue;
    }
    if (item.text === "") continue;
    const look = lookOf(item);
    const last = joined.at(-1);
    if (last?.type === "text" && JSON.stringify(lookOf(last)) === JSON.stringify(look))
      joined[joined.length - 1] = { ...last, text: last.text + item.text };
    else joined.push({ ...item, styles: Object.fromEntries(look) });
  }
  return joined;
}
