/** The words of a heading, or of an address that was made of them. Programs write other signs between these. */
const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}\p{Pc}\s-]/gu, "")
    .split(/[\s-]+/)
    .filter(Boolean)
    .join("-");

function decoded(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** The heading that an address such as "#getting-there" leads to. Further ones with the same words are numbered. */
export function linkedHeading(text: Element, href: string): Element | undefined {
  if (!href.startsWith("#")) return undefined;
  const wanted = wordsOf(decoded(href));
  const times = new Map<string, number>();
  return Array.from(text.querySelectorAll("h1, h2, h3, h4, h5, h6")).find((heading) => {
    const words = wordsOf(heading.textContent);
    const earlier = times.get(words) ?? 0;
    times.set(words, earlier + 1);
    return words && wanted === (earlier ? `${words}-${earlier}` : words);
  });
}
