/*
 * Offers the document routes of the record service as typed calls that let a reply out only after
 * checking it. Reads use `request`, while the step that completes a change uses `write`. Saving
 * chooses between a single write and the staged `upload`, and both end in the same check of the
 * returned item. No state is kept here between calls.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import { type DocumentSave, validZolDocument, type ZolDocument } from "@shared/records/zol-record";
import { ensure } from "../zol-read-error";
import type { ZolClient, ZolReply } from "./zol-client";

const MAX_ID_LENGTH = 500;
const MAX_ITEMS = 100;

interface DocumentPage {
  items: ZolDocument[];
  total: number;
}

/** The files of a workspace as documents that can be listed, searched and filed on records. */
export function documents(client: ZolClient) {
  const { request, write, credential, checkReference, connectionIdentity } = client;

  /** Metadata, then the bytes, then the record: a file may be too large for one request. */
  async function upload(workspaceId: string, input: DocumentSave): Promise<ZolReply> {
    // Taken before the first step and compared after each one, so that a workspace reconnected
    // midway ends with "access-denied" before the record is finalized.
    const identity = await connectionIdentity(workspaceId);
    const { contentBase64, ...metadata } = input;
    const { requestId, mime, size } = metadata;
    // Empty content and a size of 0 are falsy, so an empty file is refused before anything is
    // staged.
    ensure(Boolean(contentBase64 && mime && size));
    const steps = [
      ["/documents/stage", metadata],
      [`/documents/upload/${encodeURIComponent(requestId)}`, { contentBase64 }],
    ] as const;
    // The steps run strictly one after the other, tied together by the request id: the second
    // names it in its route, and the finalizing write sends nothing else.
    for (const [route, body] of steps) {
      await request(workspaceId, route, body);
      ensure((await connectionIdentity(workspaceId)) === identity, "access-denied");
    }
    return write(workspaceId, "/documents/finalize", { requestId });
  }

  return {
    async document(workspaceId: string, id: string): Promise<ZolDocument> {
      ensure(id.length <= MAX_ID_LENGTH);
      const reply = await request(workspaceId, "/documents/read", { id });
      return documentOf(reply);
    },

    async documents(workspaceId: string, input: object): Promise<DocumentPage> {
      const reply = await request(workspaceId, "/documents/list", input);
      const { items, total } = reply;
      // The total isn't bound to the length of the page: 100 items with a total of 250 pass, 101
      // items don't.
      ensure(Array.isArray(items) && items.length <= MAX_ITEMS && Number.isSafeInteger(total));
      ensure(items.every((item) => validZolDocument(item, reply)));
      return { items, total: Number(total) };
    },

    async saveDocument(workspaceId: string, input: DocumentSave): Promise<ZolDocument> {
      await checkReference(workspaceId, input.owner);
      const { hostedConnectionId } = await credential(workspaceId);
      // The staged way needs both a hosted connection and an input without `reuseId`; otherwise
      // the whole input goes in one write.
      const reply =
        hostedConnectionId !== undefined && !input.reuseId
          ? await upload(workspaceId, input)
          : await write(workspaceId, "/documents/save", input);
      const item = documentOf(reply);
      // The reply has to repeat the request id and the digest, so that an answer about other
      // content isn't taken for this save.
      ensure(reply.requestId === input.requestId && item.digest === input.digest);
      return item;
    },

    /** Has the text of a file record read again, so that it can be searched. */
    async reindexDocument(workspaceId: string, reference: ZolReference): Promise<void> {
      const { entity, recordId } = await checkReference(workspaceId, reference);
      ensure(entity === "file");
      const reply = await write(workspaceId, "/documents/reindex", { id: recordId });
      // A valid document in another index state still fails, so returning normally means that the
      // index is ready.
      ensure(documentOf(reply).indexState === "ready", "storage");
    },
  };
}

function documentOf(reply: ZolReply): ZolDocument {
  ensure(validZolDocument(reply.item, reply));
  return reply.item;
}
