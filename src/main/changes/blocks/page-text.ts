import { resourcePath } from "@main/util/installation";
import { createThreadClient } from "@main/util/thread-client";
import type { PageDocument } from "@shared/content/page-document";
import type { ContentPage } from "@shared/content/types";

export interface PageText {
  /** The page as it was, if there was one. */
  page?: Pick<ContentPage, "body" | "document" | "source">;
  body: string;
}

/** A long text takes half a second, so it is read in a thread, which starts with the first one. */
const thread = createThreadClient<PageText>(resourcePath("page-text-thread.js"), { name: "Page reader" });

/** The blocks of a page with this new text, or null where only the page's editor can make them. */
export const readPageText = ({ page, body }: PageText): Promise<PageDocument | null> => {
  const old = page && { body: page.body, document: page.document, source: page.source };
  return thread.call({ page: old, body }) as Promise<PageDocument | null>;
};
