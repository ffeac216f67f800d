/*
 * Turns a Node request into a `Call`, runs a route on it and writes the answer back. The body is
 * read whole, up to a limit, and parsed by its content type, with the raw bytes kept beside it.
 * Errors of a route become answers in `answer`, but those of reading are thrown from `readCall`
 * and are the caller's to handle.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { Refusal } from "./refusal";

const BODY_LIMIT = 34_000_000;

export interface Call {
  method: string;
  path: string;
  query: URLSearchParams;
  header(name: string): string | undefined;
  /** JSON as sent; the fields of a form; bytes; undefined when nothing came. */
  body: unknown;
  /** The same as it came, byte by byte. */
  bytes: Buffer;
}

/** What a route answers when it isn't JSON. */
export class Page {
  constructor(readonly html: string) {}
}

export class Picture {
  constructor(readonly bytes: Buffer) {}
}

/** Answers one request, with a value for status 200 or a thrown `Refusal`. */
export type Route = (call: Call) => unknown;

async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    // Counted before the chunk is kept, so no more than the limit is ever collected. A body of
    // exactly 34,000,000 bytes still passes.
    if (size > BODY_LIMIT) throw new Refusal(413, "too_large");
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function readBody(request: IncomingMessage, bytes: Buffer): unknown {
  // Comes before the look at the content type, so a request without a body needs no such header.
  if (bytes.length === 0) return undefined;
  // Parameters are cut off: "application/json; charset=utf-8" counts as "application/json".
  const type = request.headers["content-type"]?.split(";")[0];
  if (type === "application/octet-stream") return bytes;
  if (type === "application/x-www-form-urlencoded") {
    // Of a repeated field the last one stays: "a=1&a=2" gives { a: "2" }.
    return Object.fromEntries(new URLSearchParams(bytes.toString()));
  }
  if (type !== "application/json") throw new Refusal(415, "content_type");
  try {
    return JSON.parse(bytes.toString());
  } catch {
    throw new Refusal(400, "malformed");
  }
}

export async function readCall(request: IncomingMessage): Promise<Call> {
  // A request line usually holds only path and query, and `URL` needs a base to parse them; the
  // host given here is not used further.
  const { pathname, searchParams } = new URL(request.url ?? "/", "http://service");
  const bytes = await readBytes(request);
  return {
    method: request.method ?? "GET",
    path: pathname,
    query: searchParams,
    // Node keeps header names in lower case, so `name` has to be given that way.
    header: (name) => request.headers[name]?.toString(),
    body: readBody(request, bytes),
    bytes,
  };
}

export interface Answer {
  status: number;
  body: unknown;
}

export async function answer(
  route: Route,
  call: Call,
  errorBody: (code: string) => unknown,
): Promise<Answer> {
  try {
    return { status: 200, body: await route(call) };
  } catch (error) {
    if (error instanceof Refusal) return { status: error.status, body: errorBody(error.code) };
    console.error(`${call.method} ${call.path}`, error);
    return { status: 500, body: errorBody("internal") };
  }
}

export function send(response: ServerResponse, { status, body }: Answer): void {
  if (body instanceof Picture) {
    response.writeHead(status, { "content-type": "image/webp" });
    response.end(body.bytes);
    return;
  }
  const isPage = body instanceof Page;
  // A string goes out as it is, without quoting, even under the JSON type. That is how a cut-off
  // or empty body reaches the client unrepaired.
  const content = isPage ? body.html : typeof body === "string" ? body : JSON.stringify(body);
  response.writeHead(status, { "content-type": isPage ? "text/html; charset=utf-8" : "application/json" });
  response.end(content);
}
