/*
 * Stands in for the judgment service over HTTP and records what it was asked. A request must have
 * the right method, path and key before it is kept and handed to the test's answer function. What
 * that function returns decides the reply: answers by name, raw bytes, a bare status or no reply
 * at all.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setEnv } from "@test/support/stand-ins";
import { onTestFinished } from "vitest";

const KEY = "stand-in-key";

export interface JudgmentRequest {
  model: string;
  state: Record<string, unknown>;
  questions: Record<string, { type: string; prompt: string; options?: Record<string, string> }>;
}

/** The answer to each question, by its name. Without one, the service is sure of "none". */
type Answers = Record<string, object>;

/** Bytes are the whole reply. */
type Answer = (request: JudgmentRequest) => Answers | Buffer | number | "silence" | Promise<Answers>;

const NONE = { choice: "none", confidence: 1, probabilities: { none: 1 } };

/** The judgment service on loopback, with a key that this process uses until the test ends. */
export async function startJudgmentService(answer: Answer = () => ({})) {
  // The test gets this same array, which fills as requests come in. Those refused with 404 or 401
  // aren't in it.
  const requests: JudgmentRequest[] = [];
  const server = createServer(async (request, response) => {
    const { method, url, headers } = request;
    if (method !== "POST" || url !== "/v1/system-one") return response.writeHead(404).end();
    if (headers.authorization !== `Bearer ${KEY}`) return response.writeHead(401).end();
    const body: JudgmentRequest = JSON.parse(Buffer.concat(await request.toArray()).toString());
    requests.push(body);
    const answered = await answer(body);
    // The response stays open, so the client waits until it gives up or the test ends.
    if (answered === "silence") return;
    if (Buffer.isBuffer(answered)) return response.end(answered);
    // The location matters for a redirect: with 302, a client that follows it is sent to another
    // port of loopback.
    if (typeof answered === "number")
      return response.writeHead(answered, { location: "http://127.0.0.1:1/" }).end();
    // Goes by the questions asked, so an answer to a question that wasn't asked is dropped.
    const answers = Object.fromEntries(
      Object.entries(body.questions).map(([name, { type }]) => [
        name,
        answered[name] ?? (type === "choice" ? NONE : { noul: 0 }),
      ]),
    );
    response.end(JSON.stringify({ model: body.model, usage: { input_tokens: 100 }, answers }));
  });
  // Port 0 lets the system pick a free port, which can be read only once the server listens.
  await once(server.listen(0, "127.0.0.1"), "listening");
  // close() alone would wait for connections that are still busy, such as a silent one.
  onTestFinished(() => void server.close().closeAllConnections());
  const { port } = server.address() as AddressInfo;
  setEnv({ TYPESAFE_API_KEY: KEY, ORU_DESKTOP_TYPESAFE_URL: `http://127.0.0.1:${port}/v1` });
  return { requests };
}
