import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { createZolReadService, type ZolReadServiceOptions } from "@main/records/client/zol-read-service";
import { createFakeShell } from "@test/support/fake-shell";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { tempDir } from "@test/support/sandbox";
import { onTestFinished, vi } from "vitest";

export const envelope = { protocol: "zol-desktop/1", ...RECORD_WORKSPACE };

export const record = (entity: string, recordId: string) => ({
  reference: recordReference(entity, recordId),
  title: recordId,
  revision: "1",
  values: {},
  references: {},
});

export const model = recordModel([entityOf("trip"), entityOf("claim")]);

interface Answer {
  status?: number;
  /** The type that it names. */
  type?: string;
  /** Sent as JSON, or as it is when it is text already. */
  body?: unknown;
}

type Answering = Answer | ((body: unknown, response: ServerResponse) => Answer | Promise<Answer>);

/** A record server on this machine that answers as the test says, and its credential as a user would pick it. */
export async function startRecordServer() {
  const answers: Record<string, Answering> = { "/model": { body: model } };
  const requests: { route: string; method: string; body: unknown; authorization?: string }[] = [];

  const server = createServer(async (request, response) => {
    const route = request.url!.replace("/api/desktop/v1", "");
    const sent = await text(request);
    const body = sent ? JSON.parse(sent) : undefined;
    requests.push({ route, method: request.method!, body, authorization: request.headers.authorization });
    const answering = answers[route] ?? { status: 404 };
    const answer = typeof answering === "function" ? await answering(body, response) : answering;
    if (response.destroyed) return;
    response.writeHead(answer.status ?? 200, answer.type ? { "content-type": answer.type } : {});
    response.end(typeof answer.body === "string" ? answer.body : JSON.stringify(answer.body ?? {}));
  });
  await new Promise<void>((listening) => server.listen(0, "127.0.0.1", listening));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });

  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const credential = {
    format: "zol-desktop-grant/1",
    url: `${url}/`,
    ...RECORD_WORKSPACE,
    token: "secret-token",
  };
  return {
    answers,
    requests,
    credential: JSON.stringify(credential),
    sent: (route: string) => requests.filter((request) => request.route === route),
    /** Holds the answers of a route back until the returned function is called. */
    hold(route: string, answer: Answer) {
      let release = () => {};
      const released = new Promise<void>((resolve) => {
        release = resolve;
      });
      answers[route] = async () => {
        await released;
        return answer;
      };
      return () => release();
    },
  };
}

/** The client on a data folder of its own, or on that of an earlier one, as after a restart. */
export function openClient(options: Partial<ZolReadServiceOptions> = {}) {
  const changed = vi.fn();
  const schemaChanged = vi.fn();
  const directory = options.directory ?? tempDir("data");
  const { secrets: codec } = createFakeShell();
  const client = createZolReadService({ codec, changed, schemaChanged, ...options, directory });
  return { ...client, directory, changed, schemaChanged };
}

/** A client that is connected to a new record server. */
export async function connectClient() {
  const server = await startRecordServer();
  const client = openClient();
  await client.connect("w", server.credential);
  client.changed.mockClear();
  return { server, client };
}
