/** The normalised address of a link that came from outside, unless it is no plain web address. */
export function webLink(text: string | null | undefined): string | null {
  if (!text || !URL.canParse(text)) return null;
  const url = new URL(text);
  const isPlain = /^https?:$/.test(url.protocol) && !url.username && !url.password;
  return isPlain ? url.href : null;
}
