const encoded = (segments: string[]) => segments.map(encodeURIComponent).join("/");

/** Every name is encoded, so that none can start a query or a fragment. */
export function toFileUrl(path: string): string {
  if (/^[/\\]{2}/.test(path)) return `file://${encoded(path.slice(2).split(/[/\\]/))}`;
  if (/^[a-z]:[/\\]/i.test(path))
    return `file:///${path.slice(0, 2)}${encoded(path.slice(2).split(/[/\\]/))}`;
  return `file:///${encoded(path.replace(/^\//, "").split("/"))}`;
}
