/*
 * Reads records, files, operation states and lists from the service, and checks each answer before
 * a caller gets it. The single reads check the reference they are given, send the request and test
 * the answer. A list query goes through ask; a search that the service answers with nothing falls
 * back on the rows of knownRows, which is handed that same ask to read with. withEachWord then
 * builds a reply of the same form from those rows, so callers can handle both alike.
 */
import { validZolFilters } from "@shared/content/saved-views";
import type { FileReply, OperationReply, QueryReply, RecordReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import { validOperationRead } from "@shared/records/zol-operations";
import { validZolRecord } from "@shared/records/zol-record";
import { isObject, isString } from "@shared/util/guards";
import { putFirst } from "@shared/util/put-first";
import { jsonLength } from "@shared/util/shapes";
import { matchesTokens, searchedText, searchTokens } from "@shared/util/token-search";
import { ensure } from "../zol-read-error";
import { type KnownRows, knownRows } from "./known-rows";
import { isOperationReply } from "./operation-reply";
import type { ZolClient, ZolReply } from "./zol-client";

const MAX_QUERY_LENGTH = 15_000;
const MAX_ROWS = 100;

export function recordReads(client: ZolClient, foundMore?: (workspaceId: string) => void) {
  const { request, checkReference } = client;
  const rowsOf = knownRows(client, ask);

  async function ask(workspaceId: string, query: object): Promise<QueryReply> {
    // The operation stands after the spread, so a member of that name in the input can't turn this
    // into another kind of read.
    const reply = await request(workspaceId, "/read", { ...query, operation: "query" });
    ensure(isQueryReply(reply));
    return reply;
  }

  /**
   * The service looks for the whole text of a search, marks on letters included. Where nothing has it, the rows that have
   * each of its words are chosen here from all, or if those are too many, from those with the longest one. They are read
   * as soon as somebody may search, and anew where it comes to them. Nobody waits for that, except who asks but once:
   * `foundMore` tells when the answer would be another.
   */
  async function query(workspaceId: string, input: unknown, { isPatient = false } = {}): Promise<QueryReply> {
    ensure(isQuery(input));
    const { search, offset, limit, ...others } = input;
    if (typeof search !== "string") return ask(workspaceId, input);
    // Search, offset and limit are left out here, so every page and every search under the same
    // filters asks for the same rows.
    let known = rowsOf(workspaceId, others);
    const longest = longestWord(search);
    // For "rom hotel" the rows are narrowed to those that the service finds for "hotel"; of
    // equally long words, the first is taken.
    if (known.areTooMany && longest) known = rowsOf(workspaceId, { ...others, search: longest });
    const reply = await ask(workspaceId, input);
    if (reply.total > 0 || !longest) return reply;

    const { areTooMany } = known;
    const reading = known.readAnew();
    // The fresh rows may prove too many after all. The query then starts over, so that narrowing
    // by the longest word gets its turn.
    if (isPatient && !known.isFresh()) {
      await reading;
      if (known.areTooMany && !areTooMany) return query(workspaceId, input, { isPatient });
    }
    const found = withEachWord(reply, known, input);
    // The reading may go on after the answer is returned. Only if the same search then gives other
    // rows or titles, another total or a different areTooMany is foundMore called, which spares a
    // repeat for an unchanged list.
    void reading.then(() => {
      const isOther = shownOf(withEachWord(reply, known, input)) !== shownOf(found);
      if (isOther || known.areTooMany !== areTooMany) foundMore?.(workspaceId);
    });
    return found;
  }

  return {
    query,

    async record(workspaceId: string, input: unknown): Promise<RecordReply> {
      const reference = await checkReference(workspaceId, input);
      const reply = await request(workspaceId, "/read", { operation: "record", reference });
      ensure(isRecordReply(reply, reference));
      return reply;
    },

    /** The bytes of a file record. */
    async file(workspaceId: string, input: unknown): Promise<FileReply> {
      const { entity, recordId } = await checkReference(workspaceId, input);
      ensure(entity === "file");
      const reply = await request(workspaceId, "/read", { operation: "file", id: recordId });
      ensure(isFileReply(reply));
      return reply;
    },

    async operationRead(workspaceId: string, input: unknown): Promise<OperationReply> {
      ensure(validOperationRead(input));
      if (input.reference) await checkReference(workspaceId, input.reference);
      const reply = await request(workspaceId, "/workspace-read", input);
      ensure(isOperationReply(reply, input));
      return reply;
    },
  };
}

function isQuery(input: unknown): input is Record<string, unknown> {
  return (
    isObject(input) &&
    jsonLength(input) <= MAX_QUERY_LENGTH &&
    typeof input.queryId === "string" &&
    typeof input.modelDigest === "string" &&
    (input.filters === undefined || validZolFilters(input.filters))
  );
}

const longestWord = (text: string): string =>
  (text.match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).reduce(
    (one, other) => (other.length > one.length ? other : one),
    "",
  );

/** Those first that have the words in their names. */
function withEachWord(reply: QueryReply, known: KnownRows, input: Record<string, unknown>): QueryReply {
  const search = String(input.search);
  const words = searchTokens(search);
  const found = [...known.rows.values()].filter(({ text }) => words.every((word) => word.test(text)));
  // A single word that stands whole in some row counts as an ordinary hit and gets no mark; a
  // search of two words or more always carries isByWords.
  const isWhole = words.length === 1 && found.some(({ text }) => text.includes(searchedText(search).trim()));
  const rows = putFirst(
    found.map(({ row }) => row),
    (row) => matchesTokens(search, [readableTripTitle(row)]),
  );
  // The page is cut only after the sorting, and the total counts all matches: with 130 found,
  // offset 100 and limit 50, 30 rows are returned and the total is 130.
  const start = Number(input.offset ?? 0);
  return {
    ...reply,
    rows: rows.slice(start, start + Number(input.limit ?? MAX_ROWS)),
    total: rows.length,
    ...(!isWhole && { isByWords: true }),
  };
}

const shownOf = ({ rows, total }: QueryReply): string =>
  JSON.stringify([
    total,
    ...rows.map((row) => [row.reference.recordId, row.revision, readableTripTitle(row)]),
  ]);

/**
 * One invalid row refuses the whole answer, and so does a total smaller than the number of rows on
 * the page.
 */
function isQueryReply(reply: ZolReply): reply is ZolReply & QueryReply {
  const { rows, total, checkedAt } = reply;
  return (
    Array.isArray(rows) &&
    rows.length <= MAX_ROWS &&
    rows.every((row) => validZolRecord(row, reply)) &&
    Number.isSafeInteger(total) &&
    Number(total) >= rows.length &&
    Number.isFinite(checkedAt)
  );
}

const isFileReply = (reply: ZolReply): reply is ZolReply & FileReply =>
  [reply.name, reply.mime, reply.bytes].every(isString);

/** Whether the answer holds the record of that entity and, where it is known, that id. */
export function isRecordReply(
  reply: ZolReply,
  { entity, recordId }: { entity: string; recordId?: string },
): reply is ZolReply & RecordReply {
  const { record } = reply;
  return (
    validZolRecord(record, reply) &&
    record.reference.entity === entity &&
    (recordId === undefined || record.reference.recordId === recordId)
  );
}
