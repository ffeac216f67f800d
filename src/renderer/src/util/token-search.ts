/** Separators become blanks, so that "small 4" finds "oru-small-4". */
function normalizeModelSearchText(text: string): string {
  return text
    .toLowerCase()
    .replace(/[\s_\-./:]+/g, " ")
    .trim();
}

/** Every word of the query occurs somewhere in the fields, in any order. */
export function matchesTokens(query: string, fields: readonly (string | null | undefined)[]): boolean {
  const text = normalizeModelSearchText(fields.join(" "));
  return normalizeModelSearchText(query)
    .split(" ")
    .every((token) => text.includes(token));
}
