/*
 * Answers one remote call on a content store: checks the envelope, decodes the arguments, runs the
 * method and wraps the result as a value or an error code. Methods in the two tables here get the
 * whole content and shape their own results, while the forwarded ones go to the store by name.
 * Writes are settled under their request id, so that a repeat gets the earlier reply.
 */
import type { FileIntake } from "@main/content/commands/files";
import { z } from "zod";
import type { Call } from "../exchange";
import { settle, settledReply } from "../idempotency";
import { insist, Refusal } from "../refusal";
import type { Content } from "./content-stores";
import { describeSnapshot, fileDocument, reindex, searchTexts, textOf } from "./file-texts";
import { importContent } from "./migration";

const request = z.strictObject({
  requestId: z.uuid(),
  method: z.string(),
  args: z.array(z.unknown()),
  authorityId: z.string(),
});

/** The product's own store answers these as they are. */
const FORWARDED_READS = [
  "read",
  "history",
  "referencesTo",
  "appliedChanges",
  "prepareChanges",
  "backup",
  "original",
];
const FORWARDED_WRITES = [
  "pinRecord",
  "provisionRecordPages",
  "adoptPristineProfileBlueprint",
  "applyChanges",
  "ingest",
  "restore",
];

/**
 * Parameters typed as `never` let functions with different arguments share one table; in return
 * the caller has to cast what it passes.
 */
type Method = (content: Content, ...args: never[]) => unknown;

const READS: Record<string, Method> = {
  snapshot: ({ store }) => describeSnapshot(store.snapshot()),
  searchFiles: searchTexts,
  fileText: textOf,
};

const WRITES: Record<string, Method> = {
  command: ({ store }, ...args: Parameters<typeof store.command>) => describeSnapshot(store.command(...args)),
  fileIntake: (content, operationId: string, input: FileIntake) => fileDocument(content, operationId, input),
  reindexFile: reindex,
  migrationImport: importContent,
};

/** Bytes travel as {"$bytes": base64}. */
function decode(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(decode);
  if (typeof value !== "object" || value === null) return value;
  const entries = Object.entries(value);
  // Only an object with this single key is bytes: {"$bytes": "aGk="} becomes the two bytes of
  // "hi". With a second key beside it, it is decoded member by member like any other object.
  if (entries.length === 1 && entries[0]![0] === "$bytes")
    return Buffer.from(String(entries[0]![1]), "base64");
  return Object.fromEntries(entries.map(([key, member]) => [key, decode(member)]));
}

function carryOut(content: Content, method: string, args: unknown[]): unknown {
  const own = READS[method] ?? WRITES[method];
  if (own) return own(content, ...(args as never[]));
  const store = content.store as unknown as Record<string, (...args: unknown[]) => unknown>;
  // Called as a member of the store, so that `this` inside the method is the store.
  return store[method]!(...args);
}

/** One call of a content store. What the store refuses is an answer too, and never a refused request. */
export async function callContent(content: Content, { body }: Call, method: string) {
  const { success, data } = request.safeParse(body);
  insist(success && data.method === method);
  const isWrite = method in WRITES || FORWARDED_WRITES.includes(method);
  if (!isWrite && !(method in READS) && !FORWARDED_READS.includes(method))
    throw new Refusal(404, "unknown_method");
  if (data.authorityId !== content.authorityId) return { ok: false, error: "access-removed" };

  // Looked up before anything runs, so a repeated write doesn't touch the store again. Only
  // successes are settled below; a failed write can be tried again under the same id.
  const earlier = isWrite && settledReply(content.state, data.requestId, body);
  if (earlier) return earlier.reply;
  try {
    // JSON drops a member that is undefined, so a method without a result answers null and `value`
    // stays in the reply.
    const value = (await carryOut(content, method, decode(data.args) as unknown[])) ?? null;
    const reply = { ok: true, value };
    if (isWrite) settle(content.state, data.requestId, body, reply);
    return reply;
  } catch (error) {
    // `Object()` lets even a thrown null be read for a code. A code such as "conflict" goes out as
    // it is; one such as "ENOENT" doesn't fit the pattern and becomes "storage".
    const code = Object(error).code;
    if (typeof code !== "string") console.error(method, error);
    return { ok: false, error: typeof code === "string" && /^[a-z-]+$/.test(code) ? code : "storage" };
  }
}
