/*
 * Gives a household workspace a grocery history by sending commands in a fixed order: the sources,
 * the starting week, the accepted weeks and a remark on one of them. Each command carries the
 * revision from the answer before it, so they have to run one after another.
 */
import { mkdirSync } from "node:fs";
import { GrocerySourcesService } from "@main/family/grocery-sources-service";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { resourcePath } from "@main/util/installation";
import { addDays, localToday, weekStart } from "@morlex/planning";
import { writeHouseholdFolder } from "@test/family/household-folder";

const PAST_WEEKS = 2;

/** A household that has planned its groceries for a while. Its folder can also be chosen again in the application. */
export async function planGroceries(
  records: ZolReadService,
  workspaceId: string,
  { directory, folder }: { directory: string; folder: string },
): Promise<void> {
  mkdirSync(folder);
  writeHouseholdFolder(folder);
  let { state } = await records.groceries(workspaceId);
  async function command(body: object) {
    // `expected` is read at the moment of sending. Two commands started together would both name
    // the same revision.
    const request = { ...body, expected: state.revision, requestId: crypto.randomUUID() };
    ({ state } = await records.groceries(workspaceId, request));
  }

  const collector = new GrocerySourcesService(directory, resourcePath("grocery_sources.py"));
  await command({ type: "sources", sources: await collector.collect(folder) });
  // Starts 14 days before this week, so the first three weeks are two past ones and the current
  // one. The names below count on `PAST_WEEKS` being 2.
  await command({ type: "initialize", start: addDays(weekStart(localToday()), -7 * PAST_WEEKS) });
  const [first, last, current] = state.weeks.map(({ start }) => start);
  for (const week of [first, last, current]) await command({ type: "accept-week", week });
  const remark = { kind: "ran_out", itemId: "staple:milk", note: "Gone by Thursday" };
  await command({ type: "feedback", week: last, ...remark });
}
