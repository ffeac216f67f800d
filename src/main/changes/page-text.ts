import { resourcePath } from "@main/util/installation";
import { createThreadClient } from "@main/util/thread-client";
import type { PageDocument } from "@shared/content/page-document";
import type { PageText } from "./blocks/read-text";
import type { JoinedPage, PageVersions } from "./joining/joined-page";

export type PageRequest = PageText | PageVersions;

/** A long text takes half a second, so it is read in a thread, which starts with the first one. */
const thread = createThreadClient<PageRequest>(resourcePath("page-text-thread.js"), { name: "Page reader" });

/** The blocks of a page with this new text, or null where only the page's editor can make them. */
export const readPageText = ({ page, body, mentions }: PageText): Promise<PageDocument | null> => {
  const old = page && { body: page.body, document: page.document, source: page.source };
  return thread.call({ page: old, body, mentions }) as Promise<PageDocument | null>;
};

/** A page that two have changed, with the changes of both. */
export const joinPage = (versions: PageVersions): Promise<JoinedPage> =>
  thread.call(versions) as Promise<JoinedPage>;
