import { validZolFilters } from "@shared/content/saved-views";
import type { FileReply, OperationReply, QueryReply, RecordReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import { validOperationRead } from "@shared/records/zol-operations";
import { validZolRecord, type ZolRecord } from "@shared/records/zol-record";
import { isObject, isString } from "@shared/util/guards";
import { stringOf, stringOrEmpty } from "@shared/util/loose";
import { jsonLength } from "@shared/util/shapes";
import { matchesTokens } from "@shared/util/token-search";
import { ensure } from "../zol-read-error";
import { isOperationReply } from "./operation-reply";
import type { ZolClient, ZolReply } from "./zol-client";

const MAX_QUERY_LENGTH = 15_000;
const MAX_ROWS = 100;

export function recordReads({ request, checkReference }: ZolClient) {
  async function ask(workspaceId: string, query: object): Promise<QueryReply> {
    const reply = await request(workspaceId, "/read", { ...query, operation: "query" });
    ensure(isQueryReply(reply));
    return reply;
  }

  return {
    /**
     * The service looks for the whole text of a search. Where nothing has it, the rows that have each of its words are
     * found by the longest one, which is asked for at the same time.
     */
    async query(workspaceId: string, input: unknown): Promise<QueryReply> {
      ensure(isQuery(input));
      const word = longestWord(input.search);
      const byWord =
        word && ask(workspaceId, { ...input, search: word, offset: 0, limit: MAX_ROWS }).catch(() => null);
      const reply = await ask(workspaceId, input);
      const others = reply.total === 0 && (await byWord);
      return others ? withEachWord(others, input) : reply;
    },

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

/** Undefined where the search is nothing more than one word. */
function longestWord(search: unknown): string | undefined {
  const text = stringOrEmpty(search).trim();
  const words = text.match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  const longest = words.reduce((one, other) => (other.length > one.length ? other : one), "");
  return longest === text ? undefined : longest;
}

/** A record points to others by their ids, which nobody looks for. */
const textsOf = (row: ZolRecord): string[] => [
  readableTripTitle(row),
  ...Object.entries(row.values).flatMap(([key, value]) =>
    Object.hasOwn(row.references, key) ? [] : (stringOf(value) ?? []),
  ),
];

function withEachWord(reply: QueryReply, { search, offset, limit }: Record<string, unknown>): QueryReply {
  const rows = reply.rows.filter((row) => matchesTokens(String(search), textsOf(row)));
  const start = Number(offset ?? 0);
  return {
    ...reply,
    rows: rows.slice(start, start + Number(limit ?? MAX_ROWS)),
    total: rows.length,
    isByWords: true,
  };
}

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
