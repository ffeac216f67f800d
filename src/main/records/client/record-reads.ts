import { validZolFilters } from "@shared/content/saved-views";
import type { FileReply, OperationReply, QueryReply, RecordReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import { validOperationRead } from "@shared/records/zol-operations";
import { validZolRecord, type ZolRecord } from "@shared/records/zol-record";
import { isObject, isString } from "@shared/util/guards";
import { stringOf, stringOrEmpty } from "@shared/util/loose";
import { jsonLength } from "@shared/util/shapes";
import { matchesTokens, searchTokens } from "@shared/util/token-search";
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
     * The service looks for the whole text of a search, marks on letters included. Where nothing has it, the rows
     * that have each of its words are chosen here from others, which are asked for at the same time.
     */
    async query(workspaceId: string, input: unknown): Promise<QueryReply> {
      ensure(isQuery(input));
      const others = widerSearches(input.search).map((search) =>
        ask(workspaceId, { ...input, search, offset: 0, limit: MAX_ROWS }).then(
          ({ rows }) => rows,
          () => [],
        ),
      );
      const reply = await ask(workspaceId, input);
      if (reply.total > 0 || others.length === 0) return reply;
      return withEachWord(reply, (await Promise.all(others)).flat(), input);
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

/** What has the longest word, and the first rows of all: "Núñez" has none of "ines nunez" as the service compares. */
function widerSearches(search: unknown): string[] {
  const text = stringOrEmpty(search).trim();
  const words = text.match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  const longest = words.reduce((one, other) => (other.length > one.length ? other : one), "");
  return longest ? [longest, ""].filter((wider) => wider !== text) : [];
}

/** A record points to others by their ids, which nobody looks for. */
const textsOf = (row: ZolRecord): string[] => [
  readableTripTitle(row),
  ...Object.entries(row.values).flatMap(([key, value]) =>
    Object.hasOwn(row.references, key) ? [] : (stringOf(value) ?? []),
  ),
];

function withEachWord(reply: QueryReply, others: ZolRecord[], input: Record<string, unknown>): QueryReply {
  const search = String(input.search);
  const fitting = others.filter((row) => matchesTokens(search, textsOf(row)));
  const rows = [...new Map(fitting.map((row) => [row.reference.recordId, row])).values()];
  const start = Number(input.offset ?? 0);
  return {
    ...reply,
    rows: rows.slice(start, start + Number(input.limit ?? MAX_ROWS)),
    total: rows.length,
    ...(searchTokens(search).length > 1 && { isByWords: true }),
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
