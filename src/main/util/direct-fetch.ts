/** From the last byte that moved, in either direction. */
const STALL_LIMIT_MS = 30_000;
/** Of the slowest line that is waited for. */
const BYTES_PER_MS = 50;
const REDIRECTS = [301, 302, 303, 307, 308];
/** A body that is no longer is sent in one. */
const PIECE_BYTES = 64 * 1024;

/** Says that something moved, and how much longer than usual the next may take. */
type OnMoved = (extraMs?: number) => void;

/** With a stream instead of a long body; its length is told, as not every service takes one without. */
function watchUpload({ body, ...init }: RequestInit, onMoved: OnMoved): RequestInit {
  const bytes = typeof body === "string" ? Buffer.from(body) : body;
  if (!(bytes instanceof Uint8Array) || bytes.length <= PIECE_BYTES) return { ...init, body };
  const headers = new Headers(init.headers);
  headers.set("content-length", String(bytes.length));
  let sent = 0;
  const pieces = new ReadableStream<Uint8Array>({
    pull(stream) {
      stream.enqueue(bytes.subarray(sent, sent + PIECE_BYTES));
      sent += PIECE_BYTES;
      if (sent < bytes.length) return onMoved();
      stream.close();
      // The system, or a proxy, may have taken all of it long before it is through the line.
      onMoved(bytes.length / BYTES_PER_MS);
    },
  });
  return { ...init, headers, body: pieces, duplex: "half" } as RequestInit;
}

/**
 * `fetch` for what nobody else may get: it fails at a redirect. It ends when the signal says so, or when nothing has
 * moved for a while, and then ends the reading of the body itself: with `redirect: "error"`, the platform's own client
 * forgets its signal as soon as garbage is collected.
 */
export async function fetchDirect(
  address: string,
  { signal, ...init }: RequestInit,
  transport = fetch,
): Promise<Response> {
  signal?.throwIfAborted();
  const ending = new AbortController();
  signal?.addEventListener("abort", () => ending.abort(signal.reason), { once: true });
  let timer: NodeJS.Timeout | undefined;
  const onMoved: OnMoved = (extraMs = 0) => {
    clearTimeout(timer);
    const end = () => ending.abort(new Error("The transfer stalled"));
    timer = setTimeout(end, STALL_LIMIT_MS + extraMs).unref();
  };
  onMoved();
  try {
    const response = await transport(address, {
      ...watchUpload(init, onMoved),
      redirect: "manual",
      signal: ending.signal,
    });
    if (REDIRECTS.includes(response.status)) {
      ending.abort();
      throw new Error("The request was redirected");
    }
    onMoved();
    const download = new TransformStream<Uint8Array, Uint8Array>({
      transform(piece, body) {
        onMoved();
        body.enqueue(piece);
      },
      flush: () => clearTimeout(timer),
    });
    const body = response.body?.pipeThrough(download, { signal: ending.signal });
    return new Response(body, response);
  } catch (error) {
    clearTimeout(timer);
    throw error;
  }
}
