import { plainPart } from "./adapt-markup";

/** What a page has for a sign, which may be a letter in a font of signs. It has no "2.1." or "a.". */
function listFor(mark: Element, sign: string): "ol" | "ul" | undefined {
  // Those of a table's rows are words of their cells.
  if (/^\d+[.)]$/.test(sign)) return mark.closest("td, th") ? undefined : "ol";
  const isDrawn = mark.closest("[style*=Symbol], [style*=Wingdings], [style*='Courier New']");
  return /^[^\p{L}\p{N}]?$/u.test(sign) || (isDrawn && /^\p{L}$/u.test(sign)) ? "ul" : undefined;
}

/** Word and Outlook write the items of a list as paragraphs, with their levels in styles and their signs as words. */
export function joinWordLists(body: HTMLElement): void {
  /** Those that the next item may belong to, from the outermost on. */
  let lists: { level: number; list: HTMLElement; number: number }[] = [];
  for (const line of body.querySelectorAll("p[style*=mso-list]")) {
    const level = Number(/\slevel(\d)/.exec(line.getAttribute("style") ?? "")?.[1]);
    const mark = line.querySelector("[style*=Ignore]");
    const sign = mark?.textContent?.trim() ?? "";
    const name = mark && listFor(mark, sign);
    if (!level || !name) continue;
    mark.remove();
    // Other words between two items end the list.
    if (line.previousElementSibling !== lists[0]?.list) lists = [];
    lists = lists.filter(
      (open) => open.level < level || (open.level === level && open.list.localName === name),
    );
    const number = Number.parseInt(sign, 10) || 0;
    let own = lists.at(-1);
    if (own?.level !== level) {
      const list = document.createElement(name);
      if (number > 1) list.setAttribute("start", String(number));
      if (own) own.list.append(list);
      else line.before(list);
      own = { level, list, number: number - 1 };
      lists.push(own);
    }
    own.number++;
    const item = plainPart(line, "li");
    if (number && number !== own.number) item.setAttribute("value", String(number));
    own.list.append(item);
    line.remove();
  }
}
