import { validZolFilters } from "@shared/content/saved-views";
import type { FileReply, OperationReply, QueryReply, RecordReply } from "@shared/records/record-replies";
import { validOperationRead } from "@shared/records/zol-operations";
import { validZolRecord } from "@shared/records/zol-record";
import { isObject, isString } from "@shared/util/guards";
import { jsonLength } from "@shared/util/shapes";
import { ensure } from "../zol-read-error";
import { isOperationReply } from "./operation-reply";
import type { ZolClient, ZolReply } from "./zol-client";

const MAX_QUERY_LENGTH = 15_000;
const MAX_ROWS = 100;

export function recordReads({ request, checkReference }: ZolClient) {
  return {
    async query(workspaceId: string, input: unknown): Promise<QueryReply> {
      ensure(isQuery(input));
      const reply = await request(workspaceId, "/read", { ...input, operation: "query" });
      ensure(isQueryReply(reply));
      return reply;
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
