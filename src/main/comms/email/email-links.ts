import { safeText } from "./safe-text";

const MAX_LINKS = 25;
const MAX_URL_LENGTH = 2_048;
const MAX_LABEL_LENGTH = 120;

interface EmailLink {
  label: string;
  url: string;
}

interface Anchor {
  url: string;
  label: string;
  end: number;
}

// Global, so that each can be looked for from any place on.
const ANCHOR = /<a\b/gi;
const ADDRESS = /href=["'](?=[^"'])/gi;
const QUOTE = /["']/g;
const CLOSING_TAG = /<\/a>/gi;

/** The end of the next match; infinite when there is none. */
function endOf(pattern: RegExp, html: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.test(html) ? pattern.lastIndex : Infinity;
}

/**
 * The last address of the tag counts. One without an end runs on to the next quote, even out of the tag; when no link
 * follows there, it is the one before.
 */
function readAnchor(html: string, start: number, tagEnd: number): Anchor | undefined {
  const tag = html.slice(start, tagEnd + 1);
  let addresses: number[] = [];
  for (let at = endOf(ADDRESS, tag, 0); at !== Infinity; at = endOf(ADDRESS, tag, at)) {
    addresses = [start + at, ...addresses.slice(0, 1)];
  }
  for (const from of addresses) {
    const to = endOf(QUOTE, html, from);
    const labelStart = to === Infinity ? 0 : html.indexOf(">", to) + 1;
    const end = labelStart === 0 ? Infinity : endOf(CLOSING_TAG, html, labelStart);
    if (end === Infinity) continue;
    const label = html.slice(labelStart, end - "</a>".length);
    return { url: html.slice(from, to - 1), label, end };
  }
  return undefined;
}

/**
 * The links of a document that its sender may have made to stall its reader: whatever it holds, each part is looked at
 * a fixed number of times, which a single pattern could not promise.
 */
function* readAnchors(html: string): Generator<Anchor> {
  let closing = 0;
  for (let at = endOf(ANCHOR, html, 0); at !== Infinity; ) {
    const tagEnd = html.indexOf(">", at);
    if (tagEnd < 0) return;
    if (closing <= tagEnd + 1) closing = endOf(CLOSING_TAG, html, tagEnd);
    if (closing === Infinity) return;
    const anchor = readAnchor(html, at, tagEnd);
    if (anchor) yield anchor;
    at = endOf(ANCHOR, html, anchor?.end ?? tagEnd);
  }
}

function withoutTags(html: string): string {
  const pieces: string[] = [];
  let from = 0;
  while (true) {
    const open = html.indexOf("<", from);
    const close = open < 0 ? -1 : html.indexOf(">", open);
    if (close < 0) return [...pieces, html.slice(from)].join(" ");
    pieces.push(html.slice(from, open));
    from = close + 1;
  }
}

/** Null for what must not be offered, such as an address that carries a password. */
function readWebAddress(url: string): URL | null {
  if (url.length > MAX_URL_LENGTH || /\p{Cc}/u.test(url) || !URL.canParse(url)) return null;
  const address = new URL(url);
  const isWeb = address.protocol === "http:" || address.protocol === "https:";
  return isWeb && !address.username && !address.password ? address : null;
}

export function linksFrom(html: string): EmailLink[] {
  const links = new Map<string, EmailLink>();
  for (const anchor of readAnchors(html)) {
    const url = anchor.url.trim();
    const address = links.has(url) ? null : readWebAddress(url);
    if (!address) continue;
    const label = safeText(withoutTags(anchor.label)).trim().slice(0, MAX_LABEL_LENGTH);
    links.set(url, { label: label || address.hostname, url });
    if (links.size === MAX_LINKS) break;
  }
  return [...links.values()];
}
