/*
 * Checks a content store whose operations travel as requests to a hosted service. openHostedStore
 * connects workspace "w" to a binding and ties the store to the connection's generation at that
 * moment. The tests read outgoing requests from sent, set replies through answer, and expect
 * failures to come back as content errors with a fixed code.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { createHttpsContentStore } from "@main/content/registry/https-content-store";
import { HostedError } from "@main/hosted/hosted-error";
import { contentSnapshot } from "@test/support/content";
import { createFakeConnections, hostedBinding } from "@test/support/fake-connections";
import { expect, test } from "vitest";

function openHostedStore(binding = hostedBinding("office")) {
  const service = createFakeConnections();
  service.connect("w", binding);
  // Read after connect, so that the store starts on the current generation. Once move("w") is
  // called, the store answers "access-removed".
  const connection = { id: "w", generation: service.hosted.generation("w") };
  return { ...service, store: createHttpsContentStore("w", connection, binding, service.hosted) };
}

test("sends each operation to the binding's own side, with bytes in their place", async () => {
  const { store, sent } = openHostedStore();
  const bytes = Buffer.from("abc");
  await store.fileIntake("o", {
    name: "a",
    originalName: "a",
    text: null,
    mime: "",
    bytes,
    pageId: "home",
    category: "other",
    reuse: false,
  });
  await store.read("home", undefined);
  // The three bytes of "abc" travel as the base64 text "YWJj" under $bytes. Arrays must match in
  // length here, so args of ["home"] also proves that no second argument was sent.
  expect(sent).toMatchObject([
    {
      path: "/api/v1/oru/content/agency/rpc/fileIntake",
      write: true,
      args: ["o", { name: "a", text: null, bytes: { $bytes: "YWJj" } }],
    },
    // An absent revision must not arrive as null.
    { path: "/api/v1/oru/content/agency/rpc/read", write: false, args: ["home"] },
  ]);
  const personal = openHostedStore(hostedBinding("me", { visibility: "personal" }));
  await personal.store.snapshot();
  expect(personal.sent[0]?.path).toBe("/api/v1/oru/content/personal/rpc/snapshot");
});

test("a snapshot is this store's, whatever the service says of itself, and keeps what only the service knows", async () => {
  const { store, answer } = openHostedStore();
  // The content id "office" has to match the binding, or the snapshot would be refused as
  // "invalid". The root "theirs" is replaced by the store's own, while the unknown key news passes
  // through.
  answer.mockReturnValueOnce({
    ok: true,
    value: { ...contentSnapshot({ contentWorkspaceId: "office", root: "theirs" }), news: 1 },
  });
  const { hosted, root } = store;
  expect(await store.snapshot()).toMatchObject({ workspaceId: "w", root, hosted, news: 1 });
  expect(root).toMatch(/^morlex-content:%5B%22https/);
});

test("a store of a connection that has moved sends nothing more", async () => {
  const { store, sent, move } = openHostedStore();
  move("w");
  await expect(store.snapshot()).rejects.toThrow("access-removed");
  await expect(store.ingest("o", "a", Buffer.from(""), "asset", null)).rejects.toThrow("access-removed");
  expect(sent).toEqual([]);
  // Opening a path fails with "path" here, not with the "access-removed" of the calls before it.
  await expect(store.openPath("a")).rejects.toThrow("path");
});

/**
 * Returns a function, so that the error is thrown when the service is asked and not while the
 * table below is built.
 */
const failing = (error: unknown) => () => {
  throw error;
};

test.each([
  ["another store's content", () => ({ ok: true, value: contentSnapshot() }), "invalid"],
  ["no content", () => ({ ok: true, value: null }), "invalid"],
  ["a refused write", () => ({ conflict: true }), "conflict"],
  ["a refusal", () => ({ ok: false, error: "limit" }), "limit"],
  ["a refusal without a reason", () => ({ ok: false }), "storage"],
  ["an earlier write in the way", failing(new HostedError("resume-required")), "resume-required"],
  ["a silent service", failing(new HostedError("offline")), "offline"],
  ["an account that is signed out", failing(new HostedError("disconnected")), "sign-in-again"],
])("tells %s by its code", async (_reply, reply, code) => {
  const { store, answer } = openHostedStore();
  answer.mockImplementation(reply);
  // The cast just satisfies the constructor's type, since code is a plain string in the table.
  // Note that "disconnected" is translated to "sign-in-again", while "offline" and
  // "resume-required" keep their names.
  await expect(store.command({ type: "refresh" })).rejects.toEqual(
    new WorkspaceContentError(code as "invalid"),
  );
});
