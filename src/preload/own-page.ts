import type { ContentPage } from "@shared/content/types";

/** A page as the window keeps it. */
export interface HeldPage {
  json: string;
  /** Without what is written on it, which is most of a page and read of few. */
  outline: string;
}

const WRITTEN = ["body", "document"] as const;

export function holdPage(json: string): HeldPage {
  const outline: Partial<ContentPage> = { ...JSON.parse(json), body: null, document: null };
  return { json, outline: JSON.stringify(outline) };
}

/** A copy for one caller, to change as they like. What is written on the page is parsed once they look at it. */
export function ownPage({ json, outline }: HeldPage): ContentPage {
  const page: ContentPage = JSON.parse(outline);
  for (const field of WRITTEN) {
    let own: { value: unknown } | undefined;
    Object.defineProperty(page, field, {
      get() {
        own ??= { value: JSON.parse(json)[field] };
        return own.value;
      },
      set(value: unknown) {
        own = { value };
      },
    });
  }
  return page;
}
