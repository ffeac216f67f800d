import { hash } from "node:crypto";
import type { SentSnapshot } from "@shared/content/sent-snapshot";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { pageText } from "./store/shared-pages";

/** A local store hands out the same page until it changes. */
const marks = new WeakMap<ContentPage, string>();

function markOf(page: ContentPage): string {
  const mark = marks.get(page) ?? hash("sha256", pageText(page), "base64");
  marks.set(page, mark);
  return mark;
}

/** Leaves out the pages whose marks the window has told. */
export function sentSnapshot({ pages, ...others }: ContentSnapshot, held: string[]): SentSnapshot {
  const isHeld = new Set(held);
  const lacking = pages.filter((page) => !isHeld.has(markOf(page)));
  return { ...others, pages: pages.map(markOf), lacking: lacking.map(pageText).join("\n") };
}
