/*
 * Exercises the creation of single records together with their pages, from the journaled request
 * to the finished page. Each test opens a practice, starts a host on it and calls the creations
 * service. Results are checked from three sides: the reply, what is still pending, and the log of
 * requests that reached the service. The log shows whether a repeated call was sent again or was
 * answered from what the journal already held.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { expect, test, vi } from "vitest";
import { openPractice } from "./practice";
import { newClient, WRITES } from "./writes";

const { path } = WRITES.creation;

test("A record whose pages failed is not created again for them", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const input = await newClient(host, "request-1");
  // The host returns the same store object as long as the sign-in lasts, so the spy below also
  // affects the store that the creation uses.
  const store = await host.storeOf("w");
  vi.spyOn(store, "provisionRecordPages").mockRejectedValueOnce(new WorkspaceContentError("storage"));
  await expect(host.creations.create("w", input)).rejects.toThrow(WorkspaceContentError);
  // A newly started host has nothing in memory, so this entry must come from disk. Its reference
  // shows that the record exists and that just the page is outstanding.
  const [open] = await practice.start().creations.pending("w");
  expect(open).toEqual({ input, reference: expect.objectContaining({ entity: "client" }) });
  expect(host.changed).not.toHaveBeenCalled();

  // The request id is already bound to the first content. Different values under the same id are a
  // conflict, not a correction.
  const other = { ...input, values: { name: "Another" } };
  await expect(host.creations.create("w", other)).rejects.toMatchObject({ code: "conflict" });
  // Repeating the same input completes the page and returns the reference from the first attempt.
  const { record, pageId } = await host.creations.create("w", input);
  expect(record.reference).toEqual(open!.reference);
  expect(await host.pages()).toContainEqual(expect.objectContaining({ id: pageId, title: "request-1" }));
  // Two calls with the same input led to a single request to the service, so the second one
  // resumed after the record had been made.
  expect((await practice.service.log()).filter((request) => request.path.endsWith(path))).toHaveLength(1);
  // The failed attempt and the conflict announced nothing. The one call belongs to the completed
  // creation.
  expect(host.changed).toHaveBeenCalledOnce();
});

test("Only what the present model can create is sent", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const input = await newClient(host, "request-1");
  const table = [
    [{ ...input, entity: "supplier" }, "access-denied"],
    [{ ...input, modelDigest: "of last week" }, "model-changed"],
    [{ ...input, values: null }, "invalid"],
  ] as const;
  // These refusals are not definitive, because nothing was decided by the service: the checks
  // after the loop find no pending entry and no request in the log.
  for (const [refused, code] of table) {
    const creation = host.creations.create("w", refused);
    await expect(creation).rejects.toMatchObject({ code, definitive: false });
  }
  expect(await host.creations.pending("w")).toEqual([]);
  expect((await practice.service.log()).filter((request) => request.path.endsWith(path))).toEqual([]);
});

test("A person gets a page when the user asks for one", async () => {
  const practice = await openPractice();
  const host = practice.start();
  // The client input is reused with another entity, which is enough to get a record whose creation
  // makes no page.
  const input = { ...(await newClient(host, "request-1")), entity: "traveler" };
  const { record, pageId } = await host.creations.create("w", input);
  expect(pageId).toBeNull();
  expect(await host.pages()).toEqual([]);
  // Provisioning is a separate step that takes the reference of an existing record. The page is
  // tied to the record through its recordBinding.
  const id = await host.creations.provision("w", record.reference);
  expect(await host.pages()).toContainEqual(expect.objectContaining({ id, recordBinding: record.reference }));
});
