import { safeText } from "./safe-text";

const MAX_LINKS = 25;
const MAX_URL_LENGTH = 2_048;
const MAX_LABEL_LENGTH = 120;

export interface EmailLink {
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

const ADDRESS_START = 'href="'.length;
const CLOSING_TAG_LENGTH = "</a>".length;

function find(pattern: RegExp, html: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(html)?.index ?? Infinity;
}

/**
 * The last address of the tag counts. One without an end runs on to the next quote, even out of the tag; when no link
 * follows there, it is the one before.
 */
function readAnchor(html: string, start: number, tagEnd: number): Anchor | undefined {
  const tag = html.slice(start, tagEnd + 1);
  let addresses: number[] = [];
  for (let at = find(ADDRESS, tag, 0); at !== Infinity; at = find(ADDRESS, tag, at + 1)) {
    addresses = [start + at + ADDRESS_START, ...addresses.slice(0, 1)];
  }
  for (const from of addresses) {
    const to = find(QUOTE, html, from);
    const labelStart = to === Infinity ? 0 : html.indexOf(">", to) + 1;
    const labelEnd = labelStart === 0 ? Infinity : find(CLOSING_TAG, html, labelStart);
    if (labelEnd === Infinity) continue;
    const label = html.slice(labelStart, labelEnd);
    return { url: html.slice(from, to), label, end: labelEnd + CLOSING_TAG_LENGTH };
  }
  return undefined;
}

/**
 * The links of a document that its sender may have made to stall its reader: whatever it holds, each part is looked at
 * a fixed number of times, which a single pattern could not promise.
 */
function* readAnchors(html: string): Generator<Anchor> {
  let closingTag = -1;
  for (let at = find(ANCHOR, html, 0); at !== Infinity; ) {
    const tagEnd = html.indexOf(">", at);
    if (tagEnd < 0) return;
    if (closingTag < tagEnd) closingTag = find(CLOSING_TAG, html, tagEnd);
    if (closingTag === Infinity) return;
    const anchor = readAnchor(html, at, tagEnd);
    if (anchor) yield anchor;
    at = find(ANCHOR, html, anchor?.end ?? tagEnd);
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
