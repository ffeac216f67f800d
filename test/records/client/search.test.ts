/*
 * Follows a search through records that lie beyond the first page. A search answers at once from
 * what is known, more records are read behind it, and foundMore then names the workspace whose
 * searches are worth repeating. The test waits for that call before it searches again.
 */
import type { ZolRecord } from "@shared/records/zol-record";
import { connectRecords } from "@test/support/hosted-records";
import { expect, it, vi } from "vitest";

it("finds names in all records as people type them, and nobody waits for those behind the first page", async () => {
  const foundMore = vi.fn();
  const { service, records, model } = await connectRecords({}, { foundMore });
  // These 100 fill the first page, so the three names added after them can't be found by the first
  // search.
  for (let guest = 0; guest < 100; guest++)
    await service.record("traveler", `guest-${guest}`, { name: `Guest ${guest}` });
  for (const name of ["José Núñez", "Marie D’Angelo", "Okafor & Partners"])
    await service.record("traveler", `late-${name}`, { name });
  const { modelDigest } = model;
  const rowsFor = async (search: string) =>
    (await records.query("ws", { queryId: "traveler:all", modelDigest, search })).rows;
  const search = async (text: string) => (await rowsFor(text)).map(({ title }) => title);

  expect(await search("nunez")).toEqual([]);
  await expect.poll(() => foundMore.mock.calls).toEqual([["ws"]]);
  for (const [text, ...names] of [
    ["nunez jose", "José Núñez"],
    ["d'angelo", "Marie D’Angelo"],
    ["okafor partners", "Okafor & Partners"],
    ["nobody"],
  ] as const)
    expect(await search(text), text).toEqual(names);
  // The four searches above found all they needed and set off no further reading.
  expect(foundMore).toHaveBeenCalledTimes(1);

  // What was found doesn't go for a moment when it gets another name.
  const [{ reference, revision }] = (await rowsFor("nunez")) as [ZolRecord];
  const values = { name: "José Núñez Gil" };
  const requestId = crypto.randomUUID();
  await records.edit("ws", { requestId, modelDigest, reference, revision, action: "update", values });
  // Right after the edit the old title is still served; the second call of foundMore marks the
  // moment when the new one is there.
  expect(await search("nunez")).toEqual(["José Núñez"]);
  await expect.poll(() => foundMore.mock.calls.length).toBe(2);
  expect(await search("nunez")).toEqual(["José Núñez Gil"]);
});
