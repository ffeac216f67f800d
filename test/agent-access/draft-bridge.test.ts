/*
 * Sends drafts to the draft bridge over HTTP, as an agent does, and checks what is stored, what is
 * answered and what stays untouched. Each test takes a grant first and passes its url and
 * capability to `send`. Most build on `openDrafts`, whose `saved` array shows what the user would
 * be told and whose `whenSaved` hook runs between storing and answering. The tests that need the
 * user's side start a whole host and list, apply or edit through its `bridge`.
 */
import { once } from "node:events";
import { request } from "node:http";
import { WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { signIn } from "@test/support/hosted-connection";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, it, vi } from "vitest";
import { send } from "./open-bridge";
import { openDrafts } from "./open-drafts";

const MESSAGE = {
  recipients: ["ada@example.org"],
  subject: "Your ferry",
  body: "It leaves at noon.",
  sources: [],
};
/**
 * The group's id is what `apply` later has to name in `groups`.
 */
const PROPOSAL = {
  title: "Add a packing list",
  groups: [
    {
      id: "pages",
      title: "Pages",
      dependsOn: [],
      changes: [{ kind: "page", id: "new", action: "create", pageId: "packing", title: "Packing" }],
    },
  ],
};

/**
 * A model proposal builds on a certain version, so callers read the current one from the model
 * state first.
 */
const modelProposal = (baseVersion: number) => ({
  requestId: "model-1",
  baseVersion,
  title: "Note the mood",
  rationale: "Advisors ask for it",
  entities: [],
  fields: [{ entity: "trip", key: "mood", label: "Mood", type: "text" }],
  backfills: [],
});

it("leaves each draft for the user's review, and changes nothing by it", async () => {
  const { grant, service, registry, records, saved } = await openDrafts();
  const granted = await grant();
  // Taken before the first draft, for the comparisons at the end of the test.
  const [pages, before] = [registry.get("Trips").snapshot(), await service.state()];
  const ask = async (tool: keyof typeof WORKSPACE_DRAFT_TOOLS, input: object) => {
    const { status, body } = await send(granted, { body: { operation: WORKSPACE_DRAFT_TOOLS[tool], input } });
    // Checked ahead of the status, so that a failure shows the error and not just a number.
    expect(body).not.toHaveProperty("error");
    expect(status).toBe(200);
    return body;
  };

  const proposal = await ask("workspace_propose_changes", PROPOSAL);
  // The page "packing" doesn't exist yet, hence null for what was there before.
  expect(proposal).toMatchObject({ status: "drafted", groups: [{ diffs: [{ before: null }] }] });
  expect(await ask("workspace_proposal_status", { id: proposal.id })).toEqual(proposal);

  const message = await ask("workspace_comms_draft", MESSAGE);
  expect(message.status).toBe("draft");
  expect(await ask("workspace_comms_drafts", {})).toEqual([message]);

  const reference = service.reference("trip", "trip-japan");
  // A trip plan must carry the digest and revision of the trip as it was read, so this read comes
  // first and uses the same reference.
  const { modelDigest, revision } = await records.operationRead("Trips", { kind: "trip", reference });
  const plan = await ask("workspace_trip_plan", {
    requestId: "plan-1",
    modelDigest,
    revision,
    reference,
    action: "remove-item",
    values: { reason: "Ada walks", workStart: null, workEnd: null, itemId: "item-train" },
  });
  expect(plan).toMatchObject({ canonicalMutation: false, requiresReview: true });

  const { current } = await ask("workspace_model_state", {});
  const schema = await ask("workspace_propose_model", modelProposal(current.version));
  expect(schema.status).toBe("draft");

  const workspaceId = "Trips";
  // One entry for each of the four drafts, in the order they were made; the reads in between add
  // none. A message is titled by its subject and a trip plan by its reason.
  expect(saved).toEqual([
    { kind: "proposal", id: proposal.id, workspaceId, title: PROPOSAL.title },
    { kind: "comms", id: message.id, workspaceId, title: MESSAGE.subject },
    { kind: "trip-plan", id: plan.order.id, workspaceId, title: "Ada walks", reference },
    { kind: "schema-proposal", id: schema.id, workspaceId, title: schema.title },
  ]);
  expect(registry.get("Trips").snapshot()).toEqual(pages);
  expect(await service.state()).toEqual(before);
  expect((await ask("workspace_model_state", {})).current).toEqual(current);
});

it("keeps what an agent has read out of the ids that nobody sees", async () => {
  const { grant, registry } = await openDrafts();
  const granted = await grant();
  const [secret, store] = ["IBAN-1234", registry.get("Trips")];
  const text = (id: string, content: object[] = []) => ({
    id,
    type: "paragraph",
    props: {},
    content,
    children: [],
  });
  // The same block goes into the stored page and into the proposal below, so its id is one that
  // the workspace already has.
  const [known] = [text("known-block")];
  store.command({
    type: "create-page",
    id: "old",
    parentId: null,
    title: "Old",
    body: "",
    document: [known as never],
  });
  const page = (id: string, more: object) => ({ kind: "page", id, ...more });
  const group = (id: string, dependsOn: string[], ...changes: object[]) => ({
    id,
    title: id,
    dependsOn,
    changes,
  });
  // The text is hidden in a new page's id and, further down, in the ids of two new blocks, where a
  // user reading the draft wouldn't notice it.
  const pageId = `page-${secret}`;
  const input = {
    title: "A list",
    groups: [
      group(
        "a",
        [],
        page("1", { action: "create", pageId, title: "New", document: [text(`b-${secret}`)] }),
        page("2", { action: "create", title: "Below", parentId: pageId }),
      ),
      group(
        "b",
        ["a"],
        page("3", { action: "update", pageId: "old", document: [known, text(`c-${secret}`)] }),
      ),
    ],
  };
  const { body, status } = await send(granted, { body: { operation: "proposal", input } });
  expect([status, body.error]).toEqual([200, undefined]);
  expect(JSON.stringify(body)).not.toContain(secret);
  const [made, below] = body.groups[0].pages.commands;
  // The second page named the first as its parent by the id that the agent chose. Once that id is
  // replaced, the link has to follow it, or the page would hang under nothing.
  expect(below.parentId).toBe(made.id);
  // Ids that exist already must stay as they are, since an update finds its page and blocks by
  // them.
  expect(body.groups[1].pages.commands[0].id).toBe("old");
  expect(body.groups[1].pages.commands[0].document[0].id).toBe("known-block");
});

it("has no way to approve, apply, discard or send anything", async () => {
  const { grant, saved, changes, service } = await openDrafts();
  const granted = await grant();
  const { body: proposal } = await send(granted, { body: { operation: "proposal", input: PROPOSAL } });
  const { id, revision, digest } = proposal;
  // Empties the very array that the grant's callback pushes to, so that the proposal just made
  // doesn't count in the check at the end.
  saved.length = 0;

  // All that the user's own `apply` needs, so a refusal is due to the operation and not to a
  // malformed input.
  const selection = { id, revision, digest, groups: ["pages"] };
  // A plain lookup in an object would find something under `__proto__`, and null names no
  // operation at all.
  const unknown = [
    "apply",
    "discard",
    "revert",
    "comms-ready",
    "schema-apply",
    "schema-review",
    "__proto__",
    null,
  ];
  // A valid new page, to which each case below adds one thing that is wrong.
  const PAGE = { kind: "page", id: "a", action: "create", title: "Packing list" };
  const reference = service.reference("client", "client-rivera");
  const proposed = (...changes: object[]) => ({
    operation: "proposal",
    input: { title: "Pages", groups: [{ id: "g", title: "Pages", dependsOn: [], changes }] },
  });
  // Strings are sent as they stand. The `__proto__` case has to be one: in an object literal that
  // key sets the prototype, and `JSON.stringify` would leave it out. The last two cases mark the
  // length limit: 500,000 characters are read and fail as JSON, one more is refused as "limit".
  const cases: [body: unknown, status: number, error: string, hint?: RegExp][] = [
    ...unknown.map((operation): [unknown, number, string] => [
      { operation, input: selection },
      405,
      "unsupported",
    ]),
    [{}, 405, "unsupported"],
    [[], 400, "invalid"],
    ["no JSON", 400, "invalid"],
    [{ operation: "comms-list", input: {}, workspaceId: "Office" }, 400, "invalid"],
    ['{"operation":"comms-list","input":{},"__proto__":{}}', 400, "invalid"],
    [{ operation: "comms-list" }, 400, "invalid", /^Use the tool/],
    [{ operation: "comms-list", input: { id } }, 400, "invalid", /^Use the tool/],
    [{ operation: "status", input: { id, approve: true } }, 400, "invalid", /^Use the tool/],
    [{ operation: "status", input: { id: "../proposal" } }, 400, "invalid", /^Use the tool/],
    [{ operation: "proposal", input: { ...PROPOSAL, status: "applied" } }, 400, "invalid", /^Use the tool/],
    [{ operation: "comms", input: { ...MESSAGE, status: "ready" } }, 400, "invalid", /^Use the tool/],
    [{ operation: "trip-plan", input: { action: "approve" } }, 400, "invalid", /^Read workspace_view/],
    [{ operation: "schema-state", input: selection }, 400, "invalid", /^Read workspace_model/],
    [{ operation: "schema-propose", input: selection }, 400, "invalid", /^Read workspace_model/],
    [
      { operation: "proposal", input: { ...PROPOSAL, proposalId: id, expectedRevision: 9 } },
      400,
      "conflict",
      /read it again/,
    ],
    [proposed({ ...PAGE, parentId: "nowhere" }), 400, "invalid", /under the pageId/],
    [
      proposed({ ...PAGE, reference }, { ...PAGE, id: "b", reference }),
      400,
      "conflict",
      /leave out reference/,
    ],
    ["x".repeat(500_000), 400, "invalid"],
    ["x".repeat(500_001), 400, "limit"],
  ];
  for (const [body, status, error, hint] of cases) {
    const reply = await send(granted, { body: body as object });
    // The whole answer is compared, so a hint that a case doesn't mention makes it fail.
    const expected = { error, ...(hint && { hint: expect.stringMatching(hint) }) };
    // The body stands on both sides only to show which case failed.
    expect([body, reply.status, reply.body]).toEqual([body, status, expected]);
  }
  expect(saved).toEqual([]);
  // The proposal from the start is still the only one, and unchanged.
  expect(await changes.list("Trips")).toEqual([proposal]);
  expect(await changes.commsList("Trips")).toEqual([]);
});

it("refuses an agent that knows something personal only what a service would keep at once", async () => {
  const { bridge, service } = await openDrafts();
  // The third argument is asked whether the agent knows something personal; here it says yes each
  // time.
  const granted = await bridge.grant("Trips", undefined, () => true);
  const ask = async (operation: string, input: object) =>
    (await send(granted, { body: { operation, input } })).body;
  // Reading the model state is still allowed, and gives the version that the schema proposal
  // needs.
  const { current } = await ask("schema-state", {});
  const trip = {
    requestId: "plan-1",
    modelDigest: "0".repeat(64),
    revision: "1",
    reference: service.reference("trip", "trip-japan"),
    action: "remove-item",
    values: { reason: "Ada walks", workStart: null, workEnd: null, itemId: "item-train" },
  };
  const refused = { error: "personal-content", hint: expect.stringContaining("Tell the user") };
  // Plans and model proposals are refused outright, while page proposals and messages are still
  // drafted for the same agent.
  expect(await ask("trip-plan", trip)).toEqual(refused);
  expect(await ask("schema-propose", modelProposal(current.version))).toEqual(refused);
  expect(await ask("proposal", PROPOSAL)).toMatchObject({ status: "drafted" });
  expect(await ask("comms", MESSAGE)).toMatchObject({ status: "draft" });
});

it("counts a listed message as personal once the user has written in it", async () => {
  const { bridge, changes } = await openDrafts();
  const onRead = vi.fn();
  const granted = await bridge.grant("Trips", undefined, () => false, onRead);
  const ask = async (operation: string, input: object) =>
    (await send(granted, { body: { operation, input } })).body;
  const { id, revision } = await ask("comms", MESSAGE);
  // Marking the message ready adds no words of the user's, so listing it afterwards must not count
  // as personal. It also leaves the revision alone, which is why the save below can still expect
  // it.
  await changes.commsReady("Trips", { id, revision });
  await ask("comms-list", {});
  expect(onRead).not.toHaveBeenCalled();
  // Now the body is the user's, and the same listing counts.
  await changes.commsSave("Trips", { ...MESSAGE, id, expectedRevision: revision, body: "To account 1234." });
  await ask("comms-list", {});
  expect(onRead).toHaveBeenCalledWith(expect.objectContaining({ personal: true }));
});

it("counts as personal what a proposal tells of the user's own pages", async () => {
  freshHome();
  const { bridge, context } = await startHost();
  const own = PERSONAL_CONTENT_WORKSPACE_ID;
  // A grant can be had before the pages are set up; only the proposal is refused, with a hint on
  // what the user has to do.
  const unbegun = await context.workspaceContent.drafts.grant(own);
  expect((await send(unbegun, { body: { operation: "proposal", input: PROPOSAL } })).body).toEqual({
    error: "uninitialized",
    hint: expect.stringContaining("open Pages"),
  });
  await bridge.content.command(own, { type: "initialize", starter: "blank" });
  await bridge.content.command(own, createPage("diary", { body: "The surgery is on Friday." }));
  const onRead = vi.fn();
  const granted = await context.workspaceContent.drafts.grant(own, undefined, () => false, onRead);
  // The agent sends nothing but a new title. The answer still quotes the page's old body, so the
  // agent has read something personal by proposing.
  const change = { kind: "page", id: "a", action: "update", pageId: "diary", title: "Dear diary" };
  const input = { title: "Title", groups: [{ id: "g", title: "", dependsOn: [], changes: [change] }] };
  const { body } = await send(granted, { body: { operation: "proposal", input } });
  expect(JSON.stringify(body)).toContain("surgery");
  expect(onRead).toHaveBeenCalledWith(expect.objectContaining({ personal: true }));
});

it("keeps a draft whose workspace or grant changed meanwhile, without telling the agent of it", async () => {
  const drafts = await openDrafts();
  const { bridge, grant, changes, whenSaved, saved, records, hosted, projects, service } = drafts;
  // The same message is sent each time, so the number of stored ones tells how many requests got
  // as far as saving.
  const message = { body: { operation: "comms", input: MESSAGE } };
  const scopeChanged = { status: 400, body: { error: "scope-changed" } };

  const revoked = await grant();
  // The hook runs once, after the message is stored and before the agent is answered. The request
  // was accepted, so it ends in "scope-changed"; the next one already fails at the capability.
  whenSaved.mockImplementationOnce(async () => revoked.revoke());
  expect(await send(revoked, message)).toMatchObject(scopeChanged);
  expect(await send(revoked, message)).toMatchObject({ status: 403, body: { error: "access-denied" } });

  const reconnected = await grant();
  // The grant itself isn't revoked here, so the second request fails with 400 and not 403.
  whenSaved.mockImplementationOnce(async () => records.invalidate("Trips"));
  expect(await send(reconnected, message)).toMatchObject(scopeChanged);
  // From then on nothing is even tried.
  expect(await send(reconnected, message)).toMatchObject({ status: 400, body: { error: "invalid" } });

  const closed = await grant();
  whenSaved.mockImplementationOnce(async () => bridge.close());
  // Closing the bridge cuts the connection, so the agent gets no answer at all, though the message
  // is stored.
  await expect(send(closed, message)).rejects.toThrow();
  // A new grant opens the bridge again at another address, where the old capability still counts
  // for nothing.
  const next = await grant();
  expect(next.url).not.toBe(closed.url);
  expect(await send({ ...closed, url: next.url }, message)).toMatchObject({ status: 403 });
  // One each from the revoked, the reconnected and the closed grant. The second tries stored
  // nothing.
  expect(await changes.commsList("Trips")).toHaveLength(3);

  const signedOut = await grant("Office");
  whenSaved.mockImplementationOnce(() => hosted.disconnect("Office"));
  expect(await send(signedOut, message)).toMatchObject(scopeChanged);
  expect(await changes.commsList("Office")).toHaveLength(1);
  // Signing in again doesn't revive a grant from before; the agent needs a new one.
  await signIn(hosted, service, "Office");
  expect(await send(signedOut, message)).toMatchObject({ status: 400, body: { error: "invalid" } });

  const removed = await grant();
  // "Trips" is the first project. `void` drops the removed project, since the hook returns
  // nothing.
  whenSaved.mockImplementationOnce(async () => void projects.shift());
  expect(await send(removed, message)).toMatchObject(scopeChanged);
  // All five messages went out through grants that report to this array, yet none was reported,
  // because the scope had changed by then.
  expect(saved).toEqual([]);
  await expect(grant()).rejects.toMatchObject({ code: "missing" });
});

it("saves nothing for a request that arrives in full only after its grant", async () => {
  const { grant, changes } = await openDrafts();
  const { url, capability, revoke } = await grant();
  // With this header the client sends its headers and waits for the server's word before the body,
  // which leaves a gap to revoke the grant in.
  const headers = { authorization: `Bearer ${capability}`, expect: "100-continue" };
  const slow = request(url, { method: "POST", headers });
  const answered = new Promise((resolve) => slow.on("response", (reply) => resolve(reply.statusCode)));
  // The server says so once it has read the headers, and with them the capability.
  await once(slow, "continue");
  // The capability was still good when the headers were read, so the grant has to be checked again
  // once the body is there.
  revoke();
  slow.end(JSON.stringify({ operation: "comms", input: MESSAGE }));
  // Not 403, as the request had already passed the check of its capability.
  expect(await answered).toBe(400);
  expect(await changes.commsList("Trips")).toEqual([]);
});

it("shows the user what an agent proposed, and applies it only on their word", async () => {
  freshHome();
  const { bridge, context } = await startHost();
  const { id } = await bridge.workspace.create("Azores", tempDir());
  // Without this the proposal would be refused as "uninitialized".
  await bridge.content.command(id, { type: "initialize", starter: "blank" });
  const granted = await context.workspaceContent.drafts.grant(id);
  const { body: proposal } = await send(granted, { body: { operation: "proposal", input: PROPOSAL } });

  const titles = async () => {
    const reply = await bridge.content.get(id);
    return reply.ok && reply.value.pages.map(({ title }) => title);
  };
  expect(await bridge.changes.list(id)).toEqual({ ok: true, value: [proposal] });
  expect(await titles()).not.toContain("Packing");
  // The user applies exactly what was shown: the proposal's revision and digest go along with the
  // chosen groups.
  const { revision, digest } = proposal;
  await bridge.changes.apply(id, { id: proposal.id, revision, digest, groups: ["pages"] });
  expect(await titles()).toContain("Packing");
});

it("never replaces a message that the user edited or found ready", async () => {
  freshHome();
  const { bridge, context } = await startHost();
  const { id: workspaceId } = await bridge.workspace.create("Azores", tempDir());
  await bridge.content.command(workspaceId, { type: "initialize", starter: "blank" });
  const granted = await context.workspaceContent.drafts.grant(workspaceId);
  const draft = async (input: object) => {
    const reply = await send(granted, { body: { operation: "comms", input: { ...MESSAGE, ...input } } });
    return reply.body;
  };
  // The list comes newest first and is turned round, so the expectations read in the order of
  // writing.
  const messages = async () => {
    const reply = await bridge.changes.commsList(workspaceId);
    return reply.ok && reply.value.map(({ body, status }) => ({ body, status })).toReversed();
  };

  const { id } = await draft({ body: "first" });
  // While the message is an untouched draft, the agent's new text replaces it under the same id
  // and the revision goes from 1 to 2.
  expect(await draft({ id, expectedRevision: 1, body: "second" })).toMatchObject({ id, revision: 2 });
  await bridge.changes.commsReady(workspaceId, { id, revision: 2 });
  // The id and revision are right, but the user has found the message ready, so the text becomes a
  // new message.
  const next = await draft({ id, expectedRevision: 2, recipients: ["eve@example.org"], body: "third" });
  expect(await messages()).toEqual([
    { body: "second", status: "ready" },
    { body: "third", status: "draft" },
  ]);

  const edited = { ...MESSAGE, body: "in my words" };
  // `next` is a message of its own, so it starts at revision 1, and the user's save makes it 2.
  await bridge.changes.commsSave(workspaceId, { ...edited, id: next.id, expectedRevision: 1 });
  // Revision 2 is the current one, so nothing conflicts. That the answer is at revision 1 shows
  // that a third message was made and the user's words were kept.
  expect(await draft({ id: next.id, expectedRevision: 2, body: "fourth" })).toMatchObject({ revision: 1 });
  expect((await messages()) || []).toMatchObject([
    { body: "second" },
    { body: "in my words" },
    { body: "fourth" },
  ]);
});
