const DEFINITION = /^ {0,3}\[((?:\\.|[^[\]\\])+)\]:[ \t]*\S/;
const LABELS = /\[((?:\\.|[^[\]\\])+)\]/g;

const comparable = (label: string) => label.trim().replace(/\s+/g, " ").toLowerCase();

/**
 * For a text that would take too long if it were parsed as one: gives each piece what its links refer to elsewhere. Footnotes stay
 * as they were written, since the parser drops one that nothing in its own piece refers to.
 */
export function withDefinitions(lines: string[]): (piece: string) => string {
  const definitions = new Map<string, string>();
  const others: string[] = [];
  for (const line of lines) {
    const label = comparable(DEFINITION.exec(line)?.[1] ?? "");
    if (label && !definitions.has(label)) definitions.set(label, line);
    else others.push(line);
  }
  const referred = new Set(
    Array.from(others.join("\n").matchAll(LABELS), ([, label = ""]) => comparable(label)),
  );
  for (const label of definitions.keys()) if (!referred.has(label)) definitions.delete(label);
  const moved = new Set(Array.from(definitions.values()).filter((line) => !/^ *\[\^/.test(line)));
  return (piece) => {
    const used = new Set<string>();
    const own = piece.split("\n").filter((line) => !moved.has(line));
    const text = own.join("\n").replace(LABELS, (mark, label: string) => {
      const definition = definitions.get(comparable(label));
      if (definition && label.startsWith("^")) return `\\${mark}`;
      if (definition) used.add(definition);
      return mark;
    });
    return used.size > 0 ? [text, "", ...used].join("\n") : text;
  };
}
