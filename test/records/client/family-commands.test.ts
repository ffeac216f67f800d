import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { HostedError } from "@main/hosted/hosted-error";
import { expect, it } from "vitest";
import { createHousehold } from "./household";
import { openClient } from "./record-server";

const note = (requestId: string) => ({
  format: "family-command/1",
  type: "record.create",
  requestId,
  expectedRevision: 0,
  record: {
    kind: "note",
    title: "The boiler's warranty",
    fields: { notes: "until spring" },
    accessClass: "shared",
    ownerActor: null,
    links: [],
    evidence: [],
  },
});

const fail = (error: Error) => () => {
  throw error;
};

it("sends one command at a time, and none while the outcome of another is open", async () => {
  const household = createHousehold();
  const client = openClient({ hosted: household.hosted });
  let answer = () => {};
  const held = new Promise<void>((resolve) => {
    answer = resolve;
  });
  household.answers["/family/commands"] = async (body) => {
    await held;
    return household.commit(body);
  };
  // Another workspace with the same connection makes no difference.
  const both = [client.familyOwnedCommand("w", note("one")), client.familyOwnedCommand("v", note("two"))];
  await expect(Promise.race(both)).rejects.toMatchObject({ code: "review-required", definitive: false });
  answer();
  const outcomes = await Promise.allSettled(both);
  expect(outcomes.map(({ status }) => status).toSorted()).toEqual(["fulfilled", "rejected"]);
  expect(household.sent("/family/commands")).toHaveLength(1);
  await expect(client.familyOwnedPending("w")).resolves.toBeNull();
});

it("keeps a command whose answer was lost, encrypted and through a restart, until its receipt is seen", async () => {
  const household = createHousehold();
  const { directory, familyOwnedCommand } = openClient({ hosted: household.hosted });
  household.answers["/family/commands"] = (body) => {
    household.commit(body);
    throw new HostedError("offline");
  };
  await expect(familyOwnedCommand("w", note("lost"))).rejects.toMatchObject({ code: "offline" });
  const folder = join(directory, "family-owned-pending");
  const names = readdirSync(folder);
  expect(names).toEqual([expect.stringMatching(/^[0-9a-f]{64}\.bin$/)]);
  expect(readFileSync(join(folder, names[0]!), "latin1")).not.toContain("boiler");

  const restarted = openClient({ directory, hosted: household.hosted });
  await expect(restarted.familyOwnedPending("w")).resolves.toEqual({
    requestId: "lost",
    createdAt: expect.stringMatching(/^\d{4}-.*Z$/),
  });
  household.answers["/family/commands"] = household.commit;
  await expect(restarted.familyOwnedCommand("w", note("next"))).rejects.toMatchObject({
    code: "review-required",
    definitive: false,
  });
  // Trips have a marker of their own.
  await expect(restarted.familyTravelPending("w")).resolves.toBeNull();

  await expect(restarted.familyOwnedReceipt("w", "lost")).resolves.toMatchObject({ requestId: "lost" });
  expect(household.sent("/family/commands")).toHaveLength(1);
  await restarted.familyOwnedCommand("w", note("next"));
  expect([...household.receipts.keys()]).toEqual(["lost", "next"]);
});

it("sends a command that never arrived again, once the service knows of no receipt", async () => {
  const household = createHousehold();
  const client = openClient({ hosted: household.hosted });
  const { answers } = household;
  const receipt = answers["/family/commands/receipt"]!;
  answers["/family/commands"] = fail(new HostedError("offline"));
  await expect(client.familyOwnedCommand("w", note("unsent"))).rejects.toThrow("offline");

  answers["/family/commands/receipt"] = fail(new HostedError("offline"));
  await expect(client.familyOwnedReceipt("w", "unsent")).rejects.toThrow("offline");
  expect(household.sent("/family/commands")).toHaveLength(1);

  answers["/family/commands/receipt"] = receipt;
  answers["/family/commands"] = household.commit;
  await expect(client.familyOwnedReceipt("w", "another")).rejects.toMatchObject({ definitive: true });
  await expect(client.familyOwnedReceipt("w", "unsent")).resolves.toMatchObject({ requestId: "unsent" });
  expect(household.sent("/family/commands").map(({ body }) => body)).toEqual([
    note("unsent"),
    note("unsent"),
  ]);
  await expect(client.familyOwnedPending("w")).resolves.toBeNull();
});

it("forgets a command that was refused for good, and no other", async () => {
  const household = createHousehold();
  const client = openClient({ hosted: household.hosted });
  const pending = async () => (await client.familyTravelPending("w"))?.requestId ?? null;
  const archive = {
    format: "family-command/1",
    type: "travel.trip.archive",
    tripId: "rome",
    expectedRevision: 1,
  };

  household.answers["/family/commands"] = () => ({ conflict: true });
  await expect(client.familyTravelCommand("w", { ...archive, requestId: "a" })).rejects.toMatchObject({
    code: "conflict",
    definitive: true,
  });
  expect(await pending()).toBeNull();

  household.answers["/family/commands"] = (body) => ({ ...household.commit(body), revision: 3 });
  await expect(client.familyTravelCommand("w", { ...archive, requestId: "b" })).rejects.toMatchObject({
    code: "invalid",
    definitive: false,
  });
  expect(await pending()).toBe("b");
});
