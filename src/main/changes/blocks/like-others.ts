import { byKey, type DocumentLine, isItem } from "./known-lines";
import { ofType } from "./plain-block";

/**
 * A list can have become another one meanwhile, and what is new in it is like the others: a box to tick, or a step, or indented
 * below the name of a group.
 */
export function likeOthers(
  lines: DocumentLine[],
  old: DocumentLine[],
  other: DocumentLine[],
): DocumentLine[] {
  const [before, now] = [byKey(old), byKey(other)];
  return lines.map((line, place) => {
    if (before.has(line.key) || now.has(line.key)) return line;
    const isSibling = (each: DocumentLine) => each.above === line.above;
    const modelsIn = (side: DocumentLine[]) => {
      const end = side.findIndex((each) => isSibling(each) && each.block.type !== line.block.type);
      return side.slice(0, end < 0 ? undefined : end).flatMap((each) => {
        const [was, next] = [before.get(each.key), now.get(each.key)];
        return isSibling(each) && was && next ? { was, next } : [];
      });
    };
    const above = modelsIn(lines.slice(0, place).reverse());
    const models = [...above, ...modelsIn(lines.slice(place + 1))];
    const [{ was, next } = {}] = models;
    if (!was || !next) return line;
    const isChanged =
      models.every((each) => each.next.block.type === next.block.type) && was.block.type === line.block.type;
    const isMeant = models.length > 1 || (isItem(line.block) && isItem(next.block));
    const block = isChanged && isMeant ? ofType(line.block, next.block.type) : line.block;
    const isIndented = above.length > 0 && was.above !== next.above;
    return {
      ...line,
      block,
      isItem: isItem(block),
      ...(isIndented && { above: next.above, depth: next.depth }),
    };
  });
}
