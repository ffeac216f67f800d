/*
 * Makes the signing key of a share and turns its messages into signed request bodies. The private
 * key travels as base64url text and is read back whenever a signature or its public half is
 * needed. Messages are first cut into batches that fit a request, a batch is then written as JSON,
 * and the finished text is signed. That same text has to be sent unchanged, because the signature
 * covers its hash.
 */
import { createPrivateKey, createPublicKey, generateKeyPairSync, randomUUID, sign } from "node:crypto";
import { MAX_BODY_BYTES } from "@main/hosted/requests/enterprise-comms";
import { sha256 } from "@main/util/digest";
import { SHARE_SIGNING_TAG } from "@main/util/outside-addresses";
import type { ClientConversationShare } from "./share-store";
import type { ClientConversationPreview, SharedMessage } from "./walk-conversation";

const MAX_BATCH_MESSAGES = 20;

export function createShareKey(): string {
  const { privateKey } = generateKeyPairSync("ed25519");
  return privateKey.export({ type: "pkcs8", format: "der" }).toString("base64url");
}

const readKey = (privateKey: string) =>
  createPrivateKey({ key: Buffer.from(privateKey, "base64url"), type: "pkcs8", format: "der" });

export const publicKeyOf = (privateKey: string): string =>
  createPublicKey(readKey(privateKey)).export({ type: "spki", format: "der" }).toString("base64url");

export function batchBody(
  { provider, chatId }: ClientConversationShare,
  messages: SharedMessage[],
  { firstAvailableAt, lastAvailableAt, coverageNote }: ClientConversationPreview,
  final: boolean,
): string {
  return JSON.stringify({
    provider,
    chatId,
    observedAt: new Date().toISOString(),
    final,
    messages,
    coverageFirstAt: firstAvailableAt,
    coverageLastAt: lastAvailableAt,
    coverageNote,
  });
}

/** Cuts the messages of one page into batches. A few long messages fill a request before the twentieth does. */
export function* cutBatches(messages: SharedMessage[], emptyBody: string): Generator<SharedMessage[]> {
  // `emptyBody` has to carry every field but the messages, since only what it leaves of the limit
  // is shared out here.
  const room = MAX_BODY_BYTES - Buffer.byteLength(emptyBody);
  let batch: SharedMessage[] = [];
  let size = 0;
  for (const message of messages) {
    // Counts UTF-8 bytes, not characters, and a comma for each message. Two messages of 100 and 50
    // bytes count as 152 but take 151, so the sum errs on the high side.
    const added = Buffer.byteLength(JSON.stringify(message)) + ",".length;
    // A message that is larger than the room still goes out, alone in its batch; the check for a
    // non-empty batch keeps an empty one from being yielded before it.
    if (batch.length === MAX_BATCH_MESSAGES || (batch.length > 0 && size + added > room)) {
      yield batch;
      batch = [];
      size = 0;
    }
    batch.push(message);
    size += added;
  }
  if (batch.length > 0) yield batch;
}

/** Proves that the very bytes of the body come from the computer that made the share. */
export function signatureHeaders(privateKey: string, path: string, body: string): Record<string, string> {
  const timestamp = new Date().toISOString();
  const nonce = randomUUID();
  const context = JSON.stringify(["POST", path, sha256(body), timestamp, nonce]);
  // Ed25519 hashes for itself, so no digest algorithm is named. The zero byte keeps the tag apart
  // from the context.
  const signature = sign(null, Buffer.from(`${SHARE_SIGNING_TAG}\0${context}`), readKey(privateKey));
  return {
    "x-morlex-comms-timestamp": timestamp,
    "x-morlex-comms-nonce": nonce,
    "x-morlex-comms-signature": signature.toString("base64url"),
  };
}
