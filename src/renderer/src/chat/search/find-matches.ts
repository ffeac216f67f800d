/** Lower case in which every letter keeps its place: the Turkish "İ" would otherwise grow by one unit. */
export function foldCase(text: string): string {
  return text.replaceAll("İ", "i").toLowerCase();
}

/** Every occurrence in document order. Static ranges, since each live one slows every change to the page. */
export function findMatches(container: Node, query: string): StaticRange[] {
  const needle = foldCase(query);
  const matches: StaticRange[] = [];
  if (!needle) return matches;
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const text = foldCase(node.nodeValue ?? "");
    if (!text.trim()) continue;
    for (let at = text.indexOf(needle); at >= 0; at = text.indexOf(needle, at + needle.length)) {
      matches.push(
        new StaticRange({
          startContainer: node,
          startOffset: at,
          endContainer: node,
          endOffset: at + needle.length,
        }),
      );
    }
  }
  return matches;
}

export function isSameMatch(a: StaticRange | undefined, b: StaticRange | undefined): boolean {
  return a?.startContainer === b?.startContainer && a?.startOffset === b?.startOffset;
}
