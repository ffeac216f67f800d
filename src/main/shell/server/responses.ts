/*
 * Ends a request with a bare status, on a parsed response or as raw HTTP text on a socket that has
 * no response object, and streams files from disk.
 */
import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import { type OutgoingHttpHeaders, type ServerResponse, STATUS_CODES } from "node:http";
import { type Duplex, pipeline } from "node:stream";
import { contentTypeOf } from "./content-types";

const READ_CHUNK_BYTES = 1024 * 1024;

export function refuse(response: ServerResponse, status: number, headers?: OutgoingHttpHeaders): void {
  // Once headers are out the status can't change, so the connection is cut instead of a broken
  // answer passing for a whole one.
  if (response.headersSent) response.destroy();
  else response.writeHead(status, headers).end();
}

export function refuseSocket(socket: Duplex, status = 403, headers: OutgoingHttpHeaders = {}): void {
  const fields = Object.entries({ ...headers, connection: "close", "content-length": 0 });
  const lines = fields.map(([name, value]) => `${name}: ${value}\r\n`);
  socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\n${lines.join("")}\r\n`);
}

export async function sendFile(
  response: ServerResponse,
  path: string,
  headers: OutgoingHttpHeaders,
): Promise<void> {
  const stats = await stat(path).catch(() => undefined);
  // A folder or a missing file gets its 404 here, before the 200 is written.
  if (!stats?.isFile()) return refuse(response, 404);
  // The caller's headers come last and win over these.
  response.writeHead(200, {
    "content-type": contentTypeOf(path),
    "x-content-type-options": "nosniff",
    "cache-control": "no-store",
    ...headers,
  });
  pipeline(createReadStream(path, { highWaterMark: READ_CHUNK_BYTES }), response, () => {});
}
