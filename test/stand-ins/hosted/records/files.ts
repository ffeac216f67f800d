/*
 * Stores files in two parts: the bytes on disk, named by their digest, and a record in the state
 * with the digest, size and type kept beside it under the same id. Several records can therefore
 * share one file on disk.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import { insistFound } from "../refusal";
import type { Workspace } from "../service";
import { addRow, findRow, newRecordId, type Row } from "./records";

/** What is known of a file beside its record. */
interface StoredFile {
  digest: string;
  size: number;
  mime: string;
}

const MIME_TYPES: Record<string, string> = {
  pdf: "application/pdf",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  webp: "image/webp",
  txt: "text/plain",
  eml: "message/rfc822",
};

/**
 * Goes by the text after the last dot, in any case: "Scan.PDF" gives application/pdf. A name
 * without a dot is looked up whole and normally ends as application/octet-stream.
 */
const mimeOf = (name: string) =>
  MIME_TYPES[name.split(".").at(-1)!.toLowerCase()] ?? "application/octet-stream";

const pathOf = ({ folder }: Workspace, digest: string) => join(folder, "files", digest);

/** Bytes lie beside the records, by their digest. Whole before any record names them, they need no transaction. */
export function storeBytes(workspace: Workspace, bytes: Uint8Array): string {
  const digest = sha256(bytes);
  const path = pathOf(workspace, digest);
  mkdirSync(join(workspace.folder, "files"), { recursive: true });
  // A file under this digest already has the same content, so it needn't be written again.
  if (!existsSync(path)) writeFileSync(path, bytes);
  return digest;
}

export const readBytes = (workspace: Workspace, digest: string): Buffer =>
  readFileSync(pathOf(workspace, digest));

/** Makes the record of a file whose bytes are given. */
export function addFile(
  workspace: Workspace,
  name: string,
  bytes: Uint8Array,
  { id = newRecordId("file"), mime = mimeOf(name) } = {},
): Row {
  // The bytes go first: if writing them fails, neither the stored data nor the record comes to
  // exist.
  const file: StoredFile = { digest: storeBytes(workspace, bytes), size: bytes.length, mime };
  workspace.state.set("file", id, file);
  return addRow(workspace, "file", { name, mime }, id);
}

export const storedFile = ({ state }: Workspace, id: string): StoredFile =>
  insistFound(state.get("file", id));

export function readFileRecord(workspace: Workspace, id: unknown) {
  const row = insistFound(findRow(workspace, "file", id));
  const { digest, mime } = storedFile(workspace, row.id);
  // Base64, so that the bytes fit into a JSON reply.
  const bytes = readBytes(workspace, digest).toString("base64");
  return { name: row.values.name, mime, bytes, checkedAt: Date.now() };
}
