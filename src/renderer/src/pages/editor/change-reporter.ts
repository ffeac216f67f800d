import type { PageDocument } from "@shared/content/page-document";
import type { PageEditor } from "./editor-schema";
import { createDocumentReader } from "./stored-document";

const PAUSE_MS = 300;
/** The first report of a page comes soon, since it brings up "Save page". */
const FIRST_WAIT_MS = 600;
const LONGEST_WAIT_MS = 5_000;

/**
 * Reports what the user changes as a document with its Markdown text. In a long page that takes as long as several
 * key presses, so it waits for a pause in the typing, unless someone needs the final text and calls `flush`.
 */
export function createChangeReporter(
  editor: PageEditor,
  stored: PageDocument,
  report: (document: PageDocument, body: string) => void,
) {
  const read = createDocumentReader(stored, editor.document);
  const documentText = () => JSON.stringify(read(editor.document));
  let lastText = documentText();
  let longestWait = FIRST_WAIT_MS;
  let changedAt: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function flush(): void {
    clearTimeout(timer);
    if (changedAt === undefined) return;
    changedAt = undefined;
    const text = documentText();
    // The editor also tells of changes that leave the document equal.
    if (text === lastText) return;
    lastText = text;
    longestWait = LONGEST_WAIT_MS;
    report(JSON.parse(text), editor.blocksToMarkdownLossy());
  }

  function schedule(): void {
    const now = performance.now();
    changedAt ??= now;
    clearTimeout(timer);
    timer = setTimeout(flush, Math.min(PAUSE_MS, changedAt + longestWait - now));
  }

  return { schedule, flush };
}
