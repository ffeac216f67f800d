/** The only addresses that are handed to the system; any other scheme could start a program. */
export function isWebUrl(url: string): boolean {
  return url.startsWith("https://") || url.startsWith("http://");
}
