/*
 * Exercises the requests that a signed-in connection sends to the hosted service, and what their
 * outcomes do to that connection. A test usually sets a fault or an answer for one path, makes the
 * call, and then looks at the error code, the descriptor and the calls of changed. The service's
 * log is the second witness: an unchanged length proves that nothing was sent, and its last entry
 * shows that a request is under way. What is altered on the service with set reaches the
 * connection only through a later answer, so several tests ask for the status in between.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { type HostedService, startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";

const CONNECTION = "/api/v1/oru/connection";
const MODEL = "/api/v1/oru/zol/model";
const READ = "/api/v1/oru/zol/read";
const RENAME = "/api/v1/oru/workspace/rename";
const PEOPLE = "/api/v2/directory/people";
const MAILBOXES = "/api/v2/private/mailboxes";
const CONVERSATIONS = "/api/v2/enterprise/client-conversations";

async function connected() {
  const service = await startHostedService();
  const host = openConnections();
  const connection = await signIn(host.hosted, service);
  return { service, connection, ...host };
}

/** What the service answers to the next request, without carrying it out. */
const answer = (service: HostedService, path: string, status: number, body: unknown = {}) =>
  service.fault({ mode: "refuse", path, status, body });

test("only known paths are asked for, as they are written", async () => {
  const { service, hosted } = await connected();
  const before = (await service.log()).length;
  // The longest id that the path may hold: one more character is refused in the list below, while
  // exactly 128 are accepted at the end of the test.
  const id = "a".repeat(128);
  // These are refused as written and not first resolved into a known path, whether the dots are
  // plain or encoded. The undefined httpStatus tells that no answer of the service is behind the
  // refusal.
  for (const path of [
    "/api/v1/oru/personal-memory/",
    `/api/v1/oru/journey/${id}a/item`,
    "/api/v1/oru/content/agency/rpc/read2",
    "/api/v1/oru/content/other/rpc/read",
    "/api/v1/oru/zol/../../auth/device",
    "/api/v1/oru/zol/%2e%2e/connection",
    "/api/v1/oru/zol/./model",
    "https://elsewhere.example/api/v1/oru/connection",
    "@elsewhere.example/api/v1/oru/connection",
  ]) {
    await expect(hosted.request("office", path), path).rejects.toMatchObject({
      code: "invalid",
      httpStatus: undefined,
    });
  }
  // A URL parser takes two leading slashes, or a slash and a backslash, for the start of a host,
  // and text before an @ for a user name. Such paths could thus carry the request to another host.
  for (const path of [
    "@elsewhere.example/../api/v2/directory/people",
    "//elsewhere.example/api/v2/directory/people",
    "/\\elsewhere.example/api/v2/directory/people",
    "https://elsewhere.example/api/v2/directory/people",
    `${PEOPLE}#ada`,
    `${PEOPLE}?q=ada&sort=name`,
    `${PEOPLE}/ada?q=ada`,
    `${PEOPLE}/ada/photo/large`,
  ]) {
    await expect(hosted.privatePeopleRequest("office", path, "GET"), path).rejects.toThrow("invalid");
  }
  await expect(hosted.privatePeopleRequest("office", `${PEOPLE}?q=ada`, "POST", {})).rejects.toThrow(
    "invalid",
  );
  // Path, query and method are judged together. The draft that can't be deleted here, for example,
  // is written with PUT in a later test.
  for (const [path, method] of [
    [`${MAILBOXES}/ada/drafts?parentMessageId=1&limit=2`, "GET"],
    [`${MAILBOXES}/ada/drafts?parentMessageId=1`, "POST"],
    [`${MAILBOXES}/ada/drafts/7?parentMessageId=1`, "GET"],
    [`${MAILBOXES}/ada/drafts/7`, "DELETE"],
    [`${MAILBOXES}/ada/send`, "POST"],
  ] as const) {
    await expect(hosted.privateMailRequest("office", path, method), path).rejects.toThrow("invalid");
  }
  // The log has not grown, so all these refusals came before anything was sent.
  expect(await service.log()).toHaveLength(before);

  await answer(service, `/api/v1/oru/journey/${id}/item`, 200, { data: "manifest" });
  expect(await hosted.request("office", `/api/v1/oru/journey/${id}/item`)).toEqual({ data: "manifest" });
});

test("a refusal is told from an answer that can't be read", async () => {
  const { service, hosted } = await connected();
  const ask = () => hosted.request("office", READ, { kind: "query" });
  // The status decides first: workspace_not_ready gives a 503 its own code, but the 403 with the
  // long body stays access-denied. The httpStatus is kept, which tells the caller that the service
  // did answer.
  const refusals: [status: number, body: unknown, code: string][] = [
    [400, {}, "invalid"],
    [429, {}, "offline"],
    [403, {}, "access-denied"],
    [403, { error: { code: "workspace_not_ready", more: "x".repeat(8_192) } }, "access-denied"],
    [503, { error: { code: "workspace_not_ready" } }, "workspace-not-ready"],
    [503, {}, "offline"],
  ];
  for (const [status, body, code] of refusals) {
    await answer(service, READ, status, body);
    await expect(ask()).rejects.toMatchObject({ code, httpStatus: status });
  }
  // For this path a conflict is a result and not an error, so the call resolves.
  await answer(service, READ, 409);
  expect(await ask()).toEqual({ conflict: true });

  // The service may have carried these out.
  await answer(service, READ, 204);
  await expect(ask()).rejects.toMatchObject({ code: "invalid", httpStatus: undefined });
  // An empty body, an unreadable one and a connection dropped after the request all come without
  // httpStatus, so a caller can't mistake them for a refusal and conclude that nothing was done.
  for (const mode of ["empty", "garbage", "drop-after"] as const) {
    await service.fault({ mode, path: MODEL });
    await expect(hosted.request("office", MODEL), mode).rejects.toMatchObject({
      code: "offline",
      httpStatus: undefined,
    });
  }
});

test("a failure changes the connection only as far as it speaks for it", async () => {
  const { service, hosted, changed } = await connected();
  // Each row starts from the state that the row before has left, so their order matters. In the
  // last column null means no notice, false a notice that leaves the generation alone, and true
  // one that raises it. The second 500 for the model finds the connection offline already and is
  // therefore silent.
  const steps: [
    path: string,
    status: number,
    code: string | null,
    availability: string,
    told: boolean | null,
  ][] = [
    [READ, 500, null, "connected", null],
    [MODEL, 500, null, "offline", false],
    [MODEL, 500, null, "offline", null],
    [MODEL, 403, null, "access-denied", true],
    [READ, 401, null, "sign-in-again", true],
    [READ, 403, "workspace_access_removed", "access-removed", true],
    [READ, 403, "oru_access_disabled", "access-denied", true],
  ];
  for (const [path, status, code, availability, told] of steps) {
    changed.mockClear();
    const generation = hosted.generation("office");
    // The first 401 only has the token renewed.
    if (status === 401) await answer(service, path, status);
    // For a 401 this is the second answer in the queue, which meets the request as repeated with
    // the renewed token.
    await answer(service, path, status, { error: { code } });
    await expect(hosted.request("office", path, path === READ ? {} : undefined)).rejects.toThrow();
    expect(await hosted.descriptor("office")).toMatchObject({ availability });
    expect(changed.mock.calls).toEqual(told === null ? [] : [["office", { connection: told }]]);
    expect(hosted.generation("office") > generation).toBe(told === true);
  }
  changed.mockClear();
  // A status that the service confirms brings the connection back from access-denied to connected,
  // with a single notice.
  expect(await hosted.status("office")).toMatchObject({ availability: "connected", storageAvailable: true });
  expect(changed.mock.calls).toEqual([["office", { connection: true }]]);
});

test.each([401, 403])("a page with %i from somebody on the way ends no access", async (status) => {
  const { service, hosted } = await connected();
  // The last entry is a sign-in for another connection; its failure must not touch the office one
  // either.
  const requests: [path: string, ask: () => Promise<unknown>][] = [
    [READ, () => hosted.request("office", READ, {})],
    [MODEL, () => hosted.request("office", MODEL)],
    [PEOPLE, () => hosted.privatePeopleRequest("office", PEOPLE, "GET")],
    [MAILBOXES, () => hosted.privateMailRequest("office", MAILBOXES, "GET")],
    ["/api/v1/auth/device", () => hosted.start("other", service.origin)],
  ];
  for (const [path, ask] of requests) {
    await service.fault({ mode: "page", path, status });
    await expect(ask(), path).rejects.toMatchObject({ code: "offline" });
    // A page from a third party says nothing about the account. At worst the connection counts as
    // offline, never as signed out or denied.
    expect(["connected", "offline"]).toContain((await hosted.descriptor("office"))?.availability);
  }
  await service.fault({ mode: "page", path: CONNECTION, status });
  expect(await hosted.status("office")).toMatchObject({ availability: "offline" });
  // A new token would be no answer, and the page could take its place, too.
  expect((await service.log()).filter(({ path }) => path.endsWith("/refresh"))).toEqual([]);
});

test("what the service takes again ends the wish for another sign-in", async () => {
  const { service, hosted, changed } = await connected();
  // Two refusals are needed: the first only leads to a renewed token, the second refuses that one
  // too.
  await service.fault({ mode: "refuse", path: MODEL, status: 401, times: 2 });
  await expect(hosted.request("office", MODEL)).rejects.toThrow("sign-in-again");
  expect(await hosted.descriptor("office")).toMatchObject({ availability: "sign-in-again" });
  changed.mockClear();
  // The service takes the token again, so the wish for a sign-in is withdrawn. The connection
  // becomes merely offline, though, since it is the status request that confirms it as connected.
  await hosted.request("office", MODEL);
  expect(await hosted.descriptor("office")).toMatchObject({ availability: "offline" });
  expect(changed.mock.calls).toEqual([["office", { connection: true }]]);
});

test.each([401, 403, 503])(
  "a connection that is confirmed without its records comes to rest (%i)",
  async (status) => {
    const { service, hosted, changed } = await connected();
    // Far more refusals than the test uses up, so the model can't be read at any point.
    await service.fault({ mode: "refuse", path: MODEL, status, times: 1_000 });
    // Failures become null, because nobody awaits these reads when changed sets them off, and a
    // rejection would go unhandled.
    const readModel = () => hosted.request("office", MODEL).catch(() => null);
    // Like a page, which reads all it shows after every change.
    changed.mockImplementation((id) => void Promise.all([hosted.status(id), readModel()]));
    // Sets off the cycle: the failure may call changed, which asks for the status and the model
    // again. One of them confirms the connection while the other is refused, so without a limit
    // they could keep each other going.
    await readModel();
    let asked = 0;
    // At rest means that the log has not grown between two polls 300 ms apart. The count starts at
    // 0 and the log already has entries, so the first poll can't end the wait.
    const isAtRest = async () => {
      const before = asked;
      asked = (await service.log()).length;
      return asked === before;
    };
    await expect.poll(isAtRest, { interval: 300 }).toBe(true);
    expect(await hosted.descriptor("office")).toMatchObject({ availability: "connected" });
  },
);

test("a status that says the same in another order changes nothing; one for another account is not believed", async () => {
  const { service, hosted, changed, connection } = await connected();
  changed.mockClear();
  const { checkedAt: _checkedAt, ...sent } = connection;
  // The fields are turned round on both levels, in the binding and in the whole answer. A
  // comparison of the JSON texts would take this for a change.
  const binding = Object.fromEntries(Object.entries(sent.binding).reverse());
  const reversed = Object.fromEntries(Object.entries({ ...sent, binding }).reverse());
  await answer(service, CONNECTION, 200, { data: reversed });
  const same = await hosted.status("office");
  // Comparing the texts is strict about order, so the binding must also keep the order it had
  // before.
  expect(JSON.stringify(same?.binding)).toBe(JSON.stringify(connection.binding));
  expect(changed).not.toHaveBeenCalled();

  // Each answer has one wrong part and the name Wrong besides. Finding the old name afterwards
  // shows that an answer is taken as a whole or not at all.
  for (const wrong of [
    { binding: { ...sent.binding, accountId: "somebody-else" } },
    { binding: { ...sent.binding, visibility: "personal" } },
    { personal: sent.binding },
    { workspaceSlug: null },
    { accountEmail: "ada@example" },
    { capabilities: ["x".repeat(100)] },
    { zol: { authorityId: "", workspaceId: "w" } },
    // Connected, but without what a workspace needs.
    { zol: null },
    { capabilities: [] },
  ]) {
    await answer(service, CONNECTION, 200, { data: { ...sent, ...wrong, workspaceName: "Wrong" } });
    expect(await hosted.status("office"), JSON.stringify(wrong)).toMatchObject({
      workspaceName: "Example Travel",
    });
  }
  // A null for personal and a field that is not known here are both accepted, and the unknown
  // field is kept. The notice says false, unlike the one for the moved workspace further down,
  // which says true.
  await answer(service, CONNECTION, 200, { data: { ...sent, personal: null, later: [1] } });
  expect(await hosted.status("office")).toMatchObject({ personal: null, later: [1] });
  expect(changed.mock.calls).toEqual([["office", { connection: false }]]);

  const { zol } = connection;
  await answer(service, CONNECTION, 200, { data: { ...sent, zol: { ...zol, workspaceId: "moved" } } });
  await hosted.status("office");
  expect(changed).toHaveBeenLastCalledWith("office", { connection: true });
});

test("renaming", async () => {
  const { service, hosted, directory } = await connected();
  // The defaults make up a valid rename with a fresh request id for each call, so a test only
  // names what differs.
  const rename = (changes: object = {}) =>
    hosted.renameWorkspace("office", {
      name: "  Harbour ",
      expectedName: "Example Travel",
      requestId: crypto.randomUUID(),
      ...changes,
    });
  // A name of nothing but spaces, one of 181 characters, an id that is no UUID and an unknown
  // field are each refused.
  for (const wrong of [{ name: "  " }, { name: "x".repeat(181) }, { requestId: "1" }, { force: true }]) {
    await expect(rename(wrong)).rejects.toThrow("invalid");
  }

  // A status that was read before the rename and arrives after it carries the old name.
  await service.fault({ mode: "delay", path: CONNECTION, ms: 400 });
  const status = hosted.status("office");
  await expect.poll(async () => (await service.log()).at(-1)?.path).toBe(CONNECTION);
  // Both renames expect Example Travel. The first makes it Harbour, with the spaces trimmed, so
  // the expectation of the second is out of date and ends in a conflict.
  const [first, second] = await Promise.allSettled([rename(), rename()]);
  expect(first).toMatchObject({ value: { workspaceName: "Harbour" } });
  expect(second).toMatchObject({ reason: { code: "rename-conflict" } });
  expect(await status).toMatchObject({ workspaceName: "Harbour" });
  // A second set of connections over the same directory knows the new name, so it was stored and
  // not just held in memory.
  expect(await openConnections(directory).hosted.descriptor("office")).toMatchObject({
    workspaceName: "Harbour",
  });

  // Still expects Example Travel by default, which is no longer the name.
  await expect(rename({ name: "Quay" })).rejects.toThrow("rename-conflict");
  await service.set({ renamePolicy: "forbidden" });
  await expect(rename({ expectedName: "Harbour" })).rejects.toThrow("rename-forbidden");
  const asked = (await service.log()).length;
  // The log grows by this one request. The status brings the new policy along, and the rename
  // after it is refused without asking the service.
  await hosted.status("office");
  await expect(rename({ expectedName: "Harbour" })).rejects.toThrow("rename-forbidden");
  expect(await service.log()).toHaveLength(asked + 1);
});

test("private data needs its own scopes, and its replies have limits", async () => {
  const { service, hosted } = await connected();
  // Two bytes below 2 MiB, which is 2,097,152, and accepted; the photo further down is one byte
  // above and refused.
  const photo = "p".repeat(2_097_150);
  await answer(service, `${PEOPLE}/ada/photo`, 200, photo);
  expect(await hosted.privatePeopleRequest("office", `${PEOPLE}/ada/photo`, "GET")).toEqual({
    mime: "image/webp",
    base64: Buffer.from(photo).toString("base64"),
  });
  await answer(service, `${PEOPLE}/ada/photo`, 200, "p".repeat(2_097_153));
  await expect(hosted.privatePeopleRequest("office", `${PEOPLE}/ada/photo`, "GET")).rejects.toThrow(
    "invalid",
  );

  // The quotes add two characters, so the text is exactly 1,048,576 bytes long and just fits. The
  // single space added below doesn't alter the value but is one byte too many, so the limit
  // applies to the text as received.
  const json = JSON.stringify("x".repeat(1_048_574));
  await answer(service, PEOPLE, 200, json);
  await expect(hosted.privatePeopleRequest("office", `${PEOPLE}?q=a&limit=2`, "GET")).resolves.toHaveLength(
    1_048_574,
  );
  await answer(service, PEOPLE, 200, `${json} `);
  await expect(hosted.privatePeopleRequest("office", PEOPLE, "GET")).rejects.toThrow("invalid");

  // For a draft a 409 is an error with its own code, whereas the read request above resolves with
  // a conflict.
  await answer(service, `${MAILBOXES}/ada/drafts/7`, 409);
  await expect(
    hosted.privateMailRequest("office", `${MAILBOXES}/ada/drafts/7`, "PUT", {}),
  ).rejects.toMatchObject({
    code: "draft-conflict",
    httpStatus: 409,
  });

  // These capabilities are not enough for the directory or the mailboxes. Once the status has
  // brought them, both calls ask for a new sign-in without sending anything.
  await service.set({ capabilities: ["zol:read", "people:read", "inbox:personal:read"] });
  await hosted.status("office");
  const asked = (await service.log()).length;
  await expect(hosted.privatePeopleRequest("office", PEOPLE, "GET")).rejects.toThrow("sign-in-again");
  await expect(hosted.privateMailRequest("office", MAILBOXES, "GET")).rejects.toThrow("sign-in-again");
  expect(await service.log()).toHaveLength(asked);
});

test("client conversations belong to the enterprise workspace and are sent as signed", async () => {
  const { service, hosted } = await connected();
  // The body is passed on as text. Parsing it and writing it out again would drop the space after
  // the comma, and a signature made over the text would no longer fit.
  const batch = (signature: Record<string, string>, body = '{"b":1, "a":2}') =>
    hosted.enterpriseCommsRequest("office", `${CONVERSATIONS}/share/batches`, "POST", body, signature);
  const signature = {
    "x-morlex-comms-timestamp": "1",
    "x-morlex-comms-nonce": "2",
    "x-morlex-comms-signature": "3",
  };
  // The signature is complete, but the workspace is not the enterprise one. That changes with the
  // slug set below, and only after the status has been fetched.
  await expect(batch(signature)).rejects.toThrow("sign-in-again");
  await service.set({ workspaceSlug: "morlex-enterprise" });
  await hosted.status("office");

  await answer(service, `${CONVERSATIONS}/share/batches`, 200, { stored: 1 });
  expect(await batch(signature)).toEqual({ stored: 1 });
  // Leaves out one of the three headers. A missing header is refused just like an additional one,
  // so authorization can't be replaced this way.
  const { "x-morlex-comms-nonce": _nonce, ...unsigned } = signature;
  await expect(batch(unsigned)).rejects.toThrow("invalid");
  await expect(batch({ ...signature, authorization: "Bearer other" })).rejects.toThrow("invalid");
  await expect(batch(signature, "not JSON")).rejects.toThrow("invalid");
  // In UTF-8 each of these letters takes two bytes, so with its quotes the body has 256,002
  // characters but 512,002 bytes.
  await expect(batch(signature, JSON.stringify("é".repeat(256_000)))).rejects.toThrow("invalid");
  await expect(hosted.enterpriseCommsRequest("office", `${CONVERSATIONS}/share`, "DELETE")).rejects.toThrow(
    "invalid",
  );
  await answer(service, CONVERSATIONS, 404);
  await expect(hosted.enterpriseCommsRequest("office", CONVERSATIONS, "GET")).rejects.toThrow(
    "access-denied",
  );
});

test("private topics open only to a personal sign-in that the service confirms now", async () => {
  const { service, hosted } = await connected();
  // This connection is signed in and working, but it is not a personal one.
  await expect(hosted.privateTopicAccess("office")).rejects.toThrow("access-denied");
  await signIn(hosted, service, "personal-content");
  expect(await hosted.privateTopicAccess("personal-content")).toMatchObject({ availability: "connected" });
  // No status is asked for after this change, so the refusal shows that privateTopicAccess puts
  // the question to the service itself.
  await service.set({ storageAvailable: false });
  await expect(hosted.privateTopicAccess("personal-content")).rejects.toThrow("access-denied");
  // With the service gone, the earlier confirmation must not stand in for a new one.
  await service.kill();
  await expect(hosted.privateTopicAccess("personal-content")).rejects.toThrow("offline");
});

/**
 * Each row names the path at which its call is held up. Topics wait at the connection path,
 * because their access is confirmed there.
 */
const WAITS: [name: string, path: string, run: (hosted: HostedConnectionService) => Promise<unknown>][] = [
  ["a request", MODEL, (hosted) => hosted.request("office", MODEL)],
  ["people", PEOPLE, (hosted) => hosted.privatePeopleRequest("office", PEOPLE, "GET")],
  ["mail", MAILBOXES, (hosted) => hosted.privateMailRequest("office", MAILBOXES, "GET")],
  ["topics", CONNECTION, (hosted) => hosted.privateTopicAccess("office")],
  [
    "a rename",
    RENAME,
    (hosted) =>
      hosted.renameWorkspace("office", {
        name: "Harbour",
        expectedName: "Example Travel",
        requestId: crypto.randomUUID(),
      }),
  ],
];

test("whoever waits while the user signs out gets nothing of the old connection", async () => {
  const { service, hosted } = await connected();
  for (const [name, path, run] of WAITS) {
    await service.fault({ mode: "delay", path, ms: 400 });
    // The expectation is attached before the sign-out, so the rejection finds a handler whenever
    // it comes.
    const waiting = expect(run(hosted), name).rejects.toThrow("disconnected");
    // Waits until the request has reached the service. Otherwise the sign-out could come first,
    // and the call would never have been under way.
    await expect.poll(async () => (await service.log()).at(-1)?.path).toBe(path);
    await hosted.disconnect("office");
    await waiting;
    // The descriptor outlives the sign-out and keeps the workspace's name; only the availability
    // changes.
    expect(await hosted.descriptor("office")).toMatchObject({
      availability: "disconnected",
      workspaceName: "Example Travel",
    });
    // The service may still carry out a rename that was held up, so the name is put back before
    // the next sign-in.
    await service.set({ workspaceName: "Example Travel" });
    await signIn(hosted, service);
  }

  await service.fault({ mode: "delay", path: CONNECTION, ms: 400 });
  // A status that is overtaken by the sign-out is no error: it resolves, and reports the
  // connection as disconnected instead of what the late answer says.
  const status = hosted.status("office");
  await expect.poll(async () => (await service.log()).at(-1)?.path).toBe(CONNECTION);
  await hosted.disconnect("office");
  expect(await status).toMatchObject({ availability: "disconnected" });
});
