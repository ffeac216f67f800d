/*
 * Sends content requests for a hosted workspace and keeps a sealed copy of each write, so that one
 * cut off by a failure or a restart can be listed and resumed. The copy's place follows from the
 * connection's identity and the write's path and payload, so an equal write finds it again.
 * `liveWrites` maps that file to the request id in use in this run. Both are changed only in the
 * file's own queue, while the network call runs outside it.
 */
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import type { PendingHostedRequest } from "@shared/hosted/hosted-requests";
import { errorCode } from "@shared/util/errors";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { z } from "zod";
import { readIdentity } from "../connection/grant-store";
import { type HostedContext, pinConnection } from "../connection/hosted-context";
import { HostedError } from "../hosted-error";
import { readSealed, writeSealed } from "../sealed-file";
import { request } from "./request";

const PENDING_DIR = "hosted-pending";
const KEY = /^[0-9a-f]{64}$/;
const EXTENSION = ".bin";

/** What a write would send; it stays on disk until the service has answered. */
const writeIntent = z.object({
  /** The `hostedIdentity` that it was meant for. */
  identity: z.string(),
  path: z.string(),
  body: z.looseObject({ requestId: z.string(), method: z.string() }),
  createdAt: z.number(),
});

type HostedWriteIntent = z.infer<typeof writeIntent>;

export type ContentRequestBody = HostedWriteIntent["body"];

const inTurn = createKeyedQueue();

async function identityOf(context: HostedContext, id: string): Promise<string> {
  const identity = await readIdentity(context, id);
  if (identity === null) throw new HostedError("disconnected");
  return identity;
}

/**
 * Named by identity rather than workspace id, so another identity under the same id looks in
 * another folder.
 */
const folderOf = ({ directory }: HostedContext, identity: string) =>
  join(directory, PENDING_DIR, sha256(identity));

/** The same for the same write, whatever its request id. */
function keyOf(path: string, { requestId: _requestId, ...payload }: ContentRequestBody): string {
  // The order of the fields counts: `{a, b}` and `{b, a}` give different keys, hence two separate
  // writes.
  return sha256(JSON.stringify([path, payload]));
}

async function readIntent(
  { codec }: HostedContext,
  file: string,
  identity: string,
): Promise<HostedWriteIntent | undefined> {
  // A failed read becomes null, which the schema below refuses as "storage"; only undefined passes
  // for nothing stored.
  const stored = await readSealed(codec, file).catch(() => null);
  if (stored === undefined) return undefined;
  if (!writeIntent.safeParse(stored).success) throw new HostedError("storage");
  const intent = stored as HostedWriteIntent;
  if (intent.identity !== identity) throw new HostedError("access-removed");
  return intent;
}

async function sendWrite(
  context: HostedContext,
  id: string,
  file: string,
  { identity, path, body }: Omit<HostedWriteIntent, "createdAt">,
): Promise<unknown> {
  const checkConnection = pinConnection(context, id);
  if ((await readIdentity(context, id)) !== identity) throw new HostedError("access-removed");
  checkConnection();
  // If this throws, file and live entry both stay, and a repeat goes out under the same id.
  const reply = await request(context, id, path, body);
  await inTurn(file, async () => {
    // The same write, asked for anew after another caller of this one had its answer, has an id of its own.
    if (context.liveWrites.get(file) !== body.requestId) return;
    // File first, entry second: should the removal fail, the entry remains and a repeat still
    // keeps its id.
    await rm(file, { force: true });
    context.liveWrites.delete(file);
  });
  return reply;
}

export async function sendContentRequest(
  context: HostedContext,
  id: string,
  path: string,
  body: ContentRequestBody,
  write: boolean,
  isResumed = false,
): Promise<unknown> {
  if (!write) return request(context, id, path, body);
  const identity = await identityOf(context, id);
  const file = join(folderOf(context, identity), keyOf(path, body) + EXTENSION);

  // Look-up, storing and registering share one turn. Of two equal calls at once, with ids "a" and
  // "b", the second finds "a" and both are sent as "a".
  const requestId = await inTurn(file, async () => {
    const first = context.liveWrites.get(file);
    // Repeated: under its first id, so that the service carries it out once.
    if (first) return first;
    const left = await readIntent(context, file, identity);
    // Of an earlier run. Only the user knows whether this is the same wish or a new one.
    if (left && !isResumed) throw new HostedError("resume-required");
    // Stored before anything is sent: if this fails, no entry is made and no request goes out.
    if (!left) await writeSealed(context.codec, file, { identity, path, body, createdAt: Date.now() });
    const { requestId } = left?.body ?? body;
    context.liveWrites.set(file, requestId);
    return requestId;
  });
  return sendWrite(context, id, file, { identity, path, body: { ...body, requestId } });
}

export async function listPendingRequests(
  context: HostedContext,
  id: string,
): Promise<PendingHostedRequest[]> {
  const identity = await identityOf(context, id);
  const folder = folderOf(context, identity);
  const names = await readdir(folder).catch((error: unknown) => {
    // No folder means that nothing was ever stored for this identity; other errors reach the
    // caller.
    if (errorCode(error) === "ENOENT") return [];
    throw error;
  });
  const keys = names
    .filter((name) => name.endsWith(EXTENSION))
    .map((name) => name.slice(0, -EXTENSION.length))
    .filter((key) => KEY.test(key));
  const pending = await Promise.all(
    keys.map(async (key) => {
      const intent = await readIntent(context, join(folder, key + EXTENSION), identity);
      return intent && { id: key, method: intent.body.method, createdAt: intent.createdAt };
    }),
  );
  // One may have been answered during the listing.
  return pending.filter((request) => request !== undefined);
}

export async function resumePendingRequest(
  context: HostedContext,
  id: string,
  key: string,
): Promise<unknown> {
  // The key becomes part of a file name, and 64 hex digits can't lead out of the folder.
  if (!KEY.test(key)) throw new HostedError("invalid");
  const identity = await identityOf(context, id);
  const file = join(folderOf(context, identity), key + EXTENSION);
  const intent = await inTurn(file, async () => {
    const stored = await readIntent(context, file, identity);
    if (!stored) throw new HostedError("storage");
    // Without this entry `sendWrite` would not recognise the write as its own and would leave the
    // file behind after the reply.
    context.liveWrites.set(file, stored.body.requestId);
    return stored;
  });
  return sendWrite(context, id, file, intent);
}
