/** "*" stands for any text; the pattern covers the whole input. */
export function matchesPattern(pattern: string, input: string): boolean {
  const [first = "", ...rest] = pattern.split("*");
  const last = rest.pop();
  if (last === undefined) return pattern === input;
  if (!input.startsWith(first)) return false;
  let position = first.length;
  for (const part of rest) {
    const found = input.indexOf(part, position);
    if (found === -1) return false;
    position = found + part.length;
  }
  // With "a*a" and "a", position is 1 and 0 characters are left for the last "a", so this check
  // keeps one character from counting twice.
  return input.length - position >= last.length && input.endsWith(last);
}
