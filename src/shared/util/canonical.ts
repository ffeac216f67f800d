// Digests are kept for months and compared with those of other machines, so the order never follows the user's language.
const collate = new Intl.Collator("en").compare;
const byKey = (left: string, right: string) => collate(left, right) || (left < right ? -1 : 1);

/** The same value with the keys of every object in one order; lists keep theirs. */
function canonical(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(canonical);
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value)
      .sort(([left], [right]) => byKey(left, right))
      .map(([key, member]) => [key, canonical(member)]),
  );
}

/** One text for equal values, whatever the order of their keys. */
export const canonicalChange = (value: unknown): string => JSON.stringify(canonical(value));
