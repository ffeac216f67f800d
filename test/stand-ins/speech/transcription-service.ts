import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { onTestFinished } from "vitest";

/** An answer with that transcript. */
export const says = (text: unknown) => (response: ServerResponse) =>
  void response.end(JSON.stringify({ text }));

/** A transcription service on loopback, which reads what it is sent as a form; `env` names it to the host. */
export async function startTranscriptionService(answer: (response: ServerResponse) => void) {
  const heard: { request: IncomingMessage; form: FormData }[] = [];
  const server = createServer(async (request, response) => {
    const headers = { "content-type": request.headers["content-type"]! };
    const form = await new Response(Buffer.concat(await request.toArray()), { headers }).formData();
    heard.push({ request, form });
    answer(response);
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close().closeAllConnections());
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { heard, origin, env: { WHISPER_SERVER_URL: origin } };
}
