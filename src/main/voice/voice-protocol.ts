/*
 * Answers requests for model files under the application's own voice scheme. A URL is turned into
 * a path that must lie by name at or below the models folder, and the file there is then streamed
 * in chunks. A refused URL, a missing file and a directory all get the same 404.
 */
import { open } from "node:fs/promises";
import { extname, join } from "node:path";
import { Readable } from "node:stream";
import { isAtOrBelow } from "@main/util/workspace-paths";
import { VOICE_PROTOCOL_HOST, VOICE_PROTOCOL_SCHEME } from "@shared/voice/voice-files";

const READ_CHUNK_BYTES = 1024 * 1024;
/**
 * Matches ".." only as a whole segment: "a/../b" does, "a..b" and "..notes" don't.
 */
const PARENT_SEGMENT = /(^|[/\\])\.\.([/\\]|$)/;

const CONTENT_TYPES: Record<string, string> = {
  ".json": "application/json",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
};

function voiceContentType(path: string): string {
  return CONTENT_TYPES[extname(path).toLowerCase()] ?? "application/octet-stream";
}

function resolveVoiceProtocolPath(url: string, modelsDir: string): string | null {
  try {
    // Before parsing, which would fold such a segment away.
    if (PARENT_SEGMENT.test(decodeURIComponent(url))) return null;
    const { protocol, host, pathname } = new URL(url);
    if (protocol !== `${VOICE_PROTOCOL_SCHEME}:` || host !== VOICE_PROTOCOL_HOST) return null;
    // Decoding comes before the split, so "/a%2Fb" gives the segments "", "a" and "b"; join skips
    // the empty one.
    const path = join(modelsDir, ...decodeURIComponent(pathname).split(/[/\\]+/));
    return isAtOrBelow(modelsDir, path) ? path : null;
  } catch {
    // A malformed escape such as "%zz" or an unparsable URL throws and ends here.
    return null;
  }
}

/** Serves the downloaded models to the speech worker, and nothing else. */
export async function handleVoiceProtocolRequest(url: string, modelsDir: string): Promise<Response> {
  const path = resolveVoiceProtocolPath(url, modelsDir);
  const file = path === null ? null : await open(path).catch(() => null);
  const stats = await file?.stat().catch(() => null);
  if (!path || !file || !stats?.isFile()) {
    // No stream has taken over the handle yet, so it must be closed by hand. Further down, the
    // read stream closes it when it ends or is destroyed.
    await file?.close();
    return new Response("Not found", { status: 404 });
  }
  const content = file.createReadStream({ highWaterMark: READ_CHUNK_BYTES });
  // Counted in chunks. Without it, Node reads the whole file into memory ahead of a slow reader.
  const body = Readable.toWeb(content, { strategy: { highWaterMark: 2 } }) as ReadableStream;
  return new Response(body, {
    headers: {
      "Content-Type": voiceContentType(path),
      "Content-Length": String(stats.size),
      "Access-Control-Allow-Origin": "*",
    },
  });
}
