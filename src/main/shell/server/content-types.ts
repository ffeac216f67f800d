import { open, stat } from "node:fs/promises";
import { extname } from "node:path";

/** How far into a page a browser looks for its character set. */
const CHARSET_SEARCH_BYTES = 1024;

const CONTENT_TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".htm": "text/html; charset=utf-8",
  ".xhtml": "application/xhtml+xml",
  ".css": "text/css",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".json": "application/json",
  ".map": "application/json",
  ".wasm": "application/wasm",
  ".txt": "text/plain; charset=utf-8",
  ".md": "text/plain; charset=utf-8",
  ".xml": "text/xml",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".bmp": "image/bmp",
  ".ico": "image/x-icon",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".ttf": "font/ttf",
  ".otf": "font/otf",
  ".mp3": "audio/mpeg",
  ".wav": "audio/wav",
  ".ogg": "audio/ogg",
  ".mp4": "video/mp4",
  ".webm": "video/webm",
};

export function contentTypeOf(path: string): string {
  return CONTENT_TYPES[extname(path).toLowerCase()] ?? "application/octet-stream";
}

/** Pages are sent as UTF-8, which would overrule one that names another character set. */
export async function declaresCharset(path: string): Promise<boolean> {
  if (!contentTypeOf(path).startsWith("text/html")) return false;
  const stats = await stat(path).catch(() => undefined);
  // Opening a pipe would wait for its writer.
  const file = stats?.isFile() && (await open(path).catch(() => undefined));
  if (!file) return false;
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(CHARSET_SEARCH_BYTES));
    return /<meta[^>]+charset/i.test(buffer.toString("latin1", 0, bytesRead));
  } finally {
    await file.close();
  }
}
