/*
 * Asks the read bridge for pages, files, records and skills over HTTP, and checks who is answered,
 * what is refused and which reads are reported. Most tests open a bridge, take a grant and give it
 * to `send`. A grant holds for the workspace as it was when given, so several tests change
 * something between the grant and the request. The last two use `createGrantServer` directly, to
 * choose the time limit and the answer themselves.
 */
import { connect } from "node:net";
import { createGrantServer, INVALID } from "@main/agent-access/grant-server";
import type { CopilotRead } from "@shared/assistant/copilot";
import type { PageFile } from "@shared/intake/channels";
import { createPage } from "@test/support/content-store";
import { tempDir } from "@test/support/sandbox";
import { expect, it, onTestFinished, vi } from "vitest";
import { openBridge, type Sent, send } from "./open-bridge";

const PAGES = { operation: "pages" };

it("answers only who holds a grant, and no web page", async () => {
  const { bridge } = openBridge();
  const grant = await bridge.grant("Trips");
  // 32 bytes make 43 characters in base64url without padding.
  expect(grant.capability).toMatch(/^[\w-]{43}$/);
  const { status, headers } = await send(grant, { body: PAGES });
  expect(status).toBe(200);
  expect(headers).toMatchObject({ "content-type": "application/json", "cache-control": "no-store" });

  const denied = { status: 403, body: { error: "access-denied" } };
  // Each differs from a good request in one thing. Browsers send an Origin header, so even a local
  // one is refused.
  const refused: Sent[] = [
    { headers: { authorization: "" } },
    { headers: { authorization: "Bearer guessed" } },
    { headers: { origin: "http://127.0.0.1" } },
    { suffix: "?a=b" },
    { suffix: "/more" },
    { method: "GET" },
  ];
  for (const request of refused) expect(await send(grant, { body: PAGES, ...request })).toMatchObject(denied);
  grant.revoke();
  expect(await send(grant, { body: PAGES })).toMatchObject(denied);

  const next = await bridge.grant("Trips");
  bridge.close();
  await expect(send(next, { body: PAGES })).rejects.toThrow();
  // A grant after closing opens the bridge again, but capabilities from before stay invalid.
  const afterwards = await bridge.grant("Trips");
  expect(await send(afterwards, { body: PAGES })).toMatchObject({ status: 200 });
  expect(await send({ ...next, url: afterwards.url }, { body: PAGES })).toMatchObject(denied);
});

it("reads the pages that are set up after the agent has started", async () => {
  const { bridge, registry, projects } = openBridge();
  // Added after the bridge was opened, and with its own folder, so that it shares no pages with
  // "Trips".
  projects.push({ ...projects[0]!, id: "New", path: tempDir() });
  const store = registry.get("New");
  const grant = await bridge.grant("New");
  expect(await send(grant, { body: PAGES })).toMatchObject({ body: { total: 0 } });
  store.command({ type: "initialize", starter: "blank" });
  // The same grant as before sees the new page, so pages are looked up for each request.
  expect(await send(grant, { body: PAGES })).toMatchObject({ status: 200, body: { total: 1 } });
});

it("refuses what is no request", async () => {
  const { bridge } = openBridge();
  const grant = await bridge.grant("Trips");
  // The JSON around `x` takes 28 characters. "é" is two bytes in UTF-8, so the text of 20,000
  // characters is 39,972 bytes long and still passes: the limit counts characters.
  const text = (length: number) => JSON.stringify({ ...PAGES, x: "é".repeat(length - 28) });
  expect(text(20_000)).toHaveLength(20_000);
  const hash = "0".repeat(64);
  // Body, status and error, which is left out where the request succeeds. A plain object lookup
  // would find "constructor", so it must be refused like any unknown operation. An unknown member
  // such as `x` is no reason to refuse.
  const cases: [object | string, number, string?][] = [
    [text(20_000), 200],
    [text(20_001), 413, "invalid"],
    ["x".repeat(2_000_000), 413, "invalid"],
    ["no JSON", 400, "invalid"],
    ["[]", 400, "invalid"],
    [{}, 405, "unsupported"],
    [{ operation: "constructor" }, 405, "unsupported"],
    [{ operation: "pages", offset: "5" }, 400, "invalid"],
    [{ operation: "search", query: "x".repeat(201) }, 400, "invalid"],
    [{ operation: "record", reference: { entity: "trip" } }, 400, "invalid"],
    [{ operation: "content", id: "../home" }, 400, "invalid"],
    [{ operation: "content", id: "nothing" }, 400, "unavailable"],
    [{ operation: "conversation-context", promptHash: hash.replace("0", "A") }, 400, "invalid"],
    [{ operation: "conversation-context", promptHash: hash }, 200],
    [{ operation: "skill", id: "travel-client-brief", version: "1.0.0" }, 400, "unavailable"],
    [{ operation: "skill", id: "workspace-explanation", version: "1.0.0" }, 200],
    [{ operation: "query", query: { queryId: "trip:all", modelDigest: "x" } }, 400, "disconnected"],
  ];
  for (const [body, status, error] of cases) {
    const reply = await send(grant, { body });
    // Cut to 50 characters, so that a failure doesn't print two million.
    expect([body.toString().slice(0, 50), reply.status, reply.body.error]).toEqual([
      body.toString().slice(0, 50),
      status,
      error,
    ]);
  }
});

it("reads only the workspace that the grant was for, as it was", async () => {
  let finish = (_ids: string[]) => {};
  // The search ends only when the test calls `finish`, which holds the request open in between.
  const search = vi.fn(() => new Promise<string[]>((resolve) => (finish = resolve)));
  const { bridge, projects, records } = openBridge({}, { privateSearch: search, pageFiles: async () => [] });
  const heard: CopilotRead[] = [];
  const grant = await bridge.grant("Trips", (read) => heard.push(read));
  const slow = send(grant, { body: { operation: "documents" } });
  // Without this wait the grant could be revoked before the request arrives, which would test the
  // 403 instead.
  await vi.waitFor(() => expect(search).toHaveBeenCalled());
  grant.revoke();
  finish([]);
  const disconnected = { status: 400, body: { error: "disconnected" } };
  // The request was let in with a good capability, so it ends as "disconnected", and the read
  // isn't reported.
  expect(await slow).toMatchObject(disconnected);
  expect(heard).toEqual([]);

  const [before, other] = [await bridge.grant("Trips"), await bridge.grant("Office")];
  records.invalidate("Trips");
  expect(await send(before, { body: PAGES })).toMatchObject(disconnected);
  // The workspace moves to another folder.
  projects[1] = { ...projects[1]!, path: projects[0]!.path };
  // The id is unchanged, but the grant was for the folder too.
  expect(await send(other, { body: PAGES })).toMatchObject(disconnected);
  await expect(bridge.grant("nowhere")).rejects.toMatchObject({ code: "missing" });
});

it("shows pages and files in pieces, and tells what was read", async () => {
  const { bridge, registry } = openBridge();
  const store = registry.get("Trips");
  // Adds 59 pages to the one that is there. With 60, the first answer points to offset 50 and the
  // second is the last.
  for (let page = 1; page < 60; page++) store.command(createPage(`page-${page}`, { title: `Page ${page}` }));
  // 26 characters 700 times are 18,200, so the file comes in one piece of 16,000 and one of 2,200.
  const words = "The ferry leaves at noon. ".repeat(700);
  store.command({
    type: "save-page",
    id: "page-1",
    expectedRevision: 1,
    title: "Ferry",
    body: words,
    document: null,
    blocks: [],
  });
  store.ingest("op", "times.txt", Buffer.from(words), "asset", null);
  const heard: CopilotRead[] = [];
  const grant = await bridge.grant("Trips", (read) => heard.push(read));
  const read = async (body: object) => (await send(grant, { body })).body;

  const listed = await read({ operation: "pages" });
  expect(listed).toMatchObject({ total: 60, nextOffset: 50, savedViews: [] });
  expect(listed.pages[0]).not.toHaveProperty("body");
  expect(await read({ operation: "pages", offset: 50 })).toMatchObject({ nextOffset: null });

  const file = store.snapshot().items[0]!.id;
  const first = await read({ operation: "content", id: file });
  expect(first).toMatchObject({ title: "times.txt", format: "file", truncated: true, nextOffset: 16_000 });
  const rest = await read({ operation: "content", id: file, offset: first.nextOffset });
  expect(first.body + rest.body).toBe(words);
  expect(await read({ operation: "content", id: "page-1" })).toMatchObject({
    revision: 2,
    libraryBinding: null,
  });
  // Only the current revision tells of a library binding; an older one leaves the member out.
  expect(await read({ operation: "content", id: "page-1", revision: 1 })).not.toHaveProperty(
    "libraryBinding",
  );

  const found = await read({ operation: "search", query: "ferry" });
  // Arrays must match in length, so the page is the only hit and the file isn't listed. Local
  // results come even while the records are disconnected.
  expect(found).toMatchObject({ items: [{ label: "Ferry" }], remoteError: "disconnected" });
  expect(await read({ operation: "schema" })).toMatchObject({ zol: { error: "disconnected" } });
  // Here the offset is a string, whereas "pages" refuses one.
  expect(await read({ operation: "documents", offset: "20" })).toMatchObject({
    remoteError: "disconnected",
    privateError: null,
  });
  await read({ operation: "skill", id: "workspace-explanation", version: "1.0.0" });
  // Every piece of a file is reported as a read of its own, but the skill isn't reported at all.
  // `trim` removes the space that an empty title leaves.
  expect(heard.map(({ operation, title }) => `${operation} ${title}`.trim())).toEqual([
    "pages",
    "pages",
    "content times.txt",
    "content times.txt",
    "content Ferry",
    "content Ferry",
    "search",
    "schema",
    "documents",
  ]);
  expect(heard[2]).toMatchObject({ workspaceId: "Trips", reference: { itemId: file, revision: 1 } });
});

it("cuts an answer that would fill the agent's memory", async () => {
  const file = { id: "f", name: "f", excerpt: "x".repeat(70_000), reference: {} } as PageFile;
  const { bridge } = openBridge({}, { privateSearch: async () => [], pageFiles: async () => [file] });
  const { status, body } = await send(await bridge.grant("Trips"), { body: { operation: "documents" } });
  expect(status).toBe(200);
  expect(body).toMatchObject({
    source: { authority: "desktop-workspace-read", workspaceId: "Trips" },
    truncated: true,
  });
  // 70,000 characters went in. The answer is shortened and marked as such, not refused.
  expect(body.excerpt).toHaveLength(64_000);
});

it("gives up on a request that doesn't arrive", async () => {
  const answer = vi.fn();
  const server = createGrantServer({
    path: "/read",
    maxRequestLength: 10,
    tooLong: INVALID,
    requestTimeout: 100,
    answer,
  });
  onTestFinished(server.close);
  const { url, capability } = await server.grant("grant");
  const socket = connect(Number(new URL(url).port), "127.0.0.1");
  // Announces 9 characters, which is within the limit of 10, but sends only one, so the server is
  // left waiting for the rest.
  socket.write(
    `POST /read HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${capability}\r\nContent-Length: 9\r\n\r\n{`,
  );
  // `toArray` ends only when the connection does, so this also shows that the server closes it.
  expect(String((await socket.toArray()).join(""))).toContain("408");
  expect(answer).not.toHaveBeenCalled();
});

it("outlives a result that can't be written as text", async () => {
  // `JSON.parse` can read an array nested 100,000 deep, but `JSON.stringify` runs out of stack on
  // it.
  const body = JSON.parse("[".repeat(100_000) + "]".repeat(100_000));
  const server = createGrantServer({
    path: "/read",
    maxRequestLength: 10,
    tooLong: INVALID,
    requestTimeout: 1_000,
    answer: async () => ({ status: 200, body }),
  });
  onTestFinished(server.close);
  // The request has two characters, well below the limit, so this answer can only stem from the
  // result.
  expect(await send(await server.grant("grant"), { body: {} })).toMatchObject(INVALID);
});
