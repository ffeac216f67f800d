import { connectRecords } from "@test/support/hosted-records";
import { expect, it, vi } from "vitest";

it("finds names in all records as people type them, and nobody waits for those behind the first page", async () => {
  const foundMore = vi.fn();
  const { service, records, model } = await connectRecords({}, { foundMore });
  for (let guest = 0; guest < 100; guest++)
    await service.record("traveler", `guest-${guest}`, { name: `Guest ${guest}` });
  for (const name of ["José Núñez", "Marie D’Angelo", "Okafor & Partners"])
    await service.record("traveler", `late-${name}`, { name });
  async function search(search: string) {
    const query = { queryId: "traveler:all", modelDigest: model.modelDigest, search };
    return (await records.query("ws", query)).rows.map(({ title }) => title);
  }

  expect(await search("nunez")).toEqual([]);
  await expect.poll(() => foundMore.mock.calls).toEqual([["ws"]]);
  for (const [text, ...names] of [
    ["nunez jose", "José Núñez"],
    ["d'angelo", "Marie D’Angelo"],
    ["okafor partners", "Okafor & Partners"],
    ["nobody"],
  ] as const)
    expect(await search(text), text).toEqual(names);
  expect(foundMore).toHaveBeenCalledTimes(1);
});
