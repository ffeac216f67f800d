// The thread that reads the text of a page into blocks.
import { parentPort } from "node:worker_threads";
import type { ThreadReply } from "@main/util/thread-client";
import { validPageDocument } from "@shared/content/page-document";
import { markdownBlocks } from "@shared/markdown/markdown-blocks";
import { errorMessage } from "@shared/util/errors";
import { keptBlocks } from "./kept-blocks";
import type { PageText } from "./page-text";

function read({ page, body }: PageText) {
  // As the page's editor reads it.
  const lineEnd = page?.source?.kind === "template" ? "\n" : " ";
  let hasMarkup = false;
  const blocksOf = (text: string) =>
    markdownBlocks(text, lineEnd, () => {
      hasMarkup = true;
      return null;
    });
  const blocks = blocksOf(body);
  const old = validPageDocument(page?.document) ? page.document : null;
  // Markup takes a browser. Where there are no blocks yet, the text alone will do until the page is opened.
  if (hasMarkup && !old) return null;
  const document = keptBlocks(old ?? [], page && old ? blocksOf(page.body) : [], blocks);
  return validPageDocument(document) ? document : null;
}

parentPort?.on("message", ({ id, ...text }: PageText & { id: number }) => {
  let reply: ThreadReply;
  try {
    reply = { id, value: read(text) };
  } catch (error) {
    reply = { id, message: errorMessage(error) };
  }
  parentPort?.postMessage(reply);
});
