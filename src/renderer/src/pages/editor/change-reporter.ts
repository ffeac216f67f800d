import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { writtenDocument } from "@shared/markdown/written-document";
import type { PageEditor } from "./editor-schema";
import { giveOwnIds } from "./own-ids";
import { createDocumentReader } from "./stored-document";

const isEmptyLine = ({ type, content, children }: PageBlock) =>
  type === "paragraph" && content.length + children.length === 0;

/** What tells one text from another. A click below the last line begins a further one, and changes nothing by itself. */
const textOf = (document: PageDocument) =>
  JSON.stringify(document.slice(0, document.findLastIndex((block) => !isEmptyLine(block)) + 1));

const PAUSE_MS = 300;
/** The first report of a page comes soon, since it brings up "Save page". */
const SHORTEST_WAIT_MS = 600;
const LONGEST_WAIT_MS = 5_000;
/** Of the time that a report took. What was typed since the last one is lost when the browser dies. */
const WAIT_PER_REPORT = 50;

/**
 * Reports what the user changes as a document with its Markdown text. In a long page that takes as long as several
 * key presses, so it waits for a pause in the typing, though not for long, unless someone needs the final text and calls `flush`.
 */
export function createChangeReporter(
  editor: PageEditor,
  stored: PageDocument,
  report: (document: PageDocument, body: string) => void,
  sharedStore?: string,
) {
  const read = createDocumentReader(stored, editor.document, sharedStore);
  let lastText = textOf(read(editor.document));
  let longestWait = SHORTEST_WAIT_MS;
  let changedAt: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const tell = (document: PageDocument) =>
    report(JSON.parse(JSON.stringify(document)), writtenDocument(document));

  function flush(): void {
    clearTimeout(timer);
    if (changedAt === undefined) return;
    changedAt = undefined;
    const startedAt = performance.now();
    giveOwnIds(editor);
    const document = read(editor.document);
    const text = textOf(document);
    // The editor also tells of changes that leave the document equal.
    if (text === lastText) return;
    lastText = text;
    tell(document);
    const wait = (performance.now() - startedAt) * WAIT_PER_REPORT;
    longestWait = Math.min(Math.max(wait, SHORTEST_WAIT_MS), LONGEST_WAIT_MS);
  }

  function schedule(): void {
    const now = performance.now();
    changedAt ??= now;
    clearTimeout(timer);
    timer = setTimeout(flush, Math.min(PAUSE_MS, changedAt + longestWait - now));
  }

  return { schedule, flush, reportUnchanged: () => tell(read(editor.document)) };
}
