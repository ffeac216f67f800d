/*
 * Exercises a paged search without any interface: each read is held open until the test answers or
 * fails it, and each published state is recorded. A load with true starts over, while a plain load
 * goes on from what was read. The tests settle reads in a chosen order to see which replies may
 * still change the state.
 */
import { RecordSearch, type RecordSearchState } from "@renderer/creation/pickers/record-search";
import type { ZolRecord } from "@shared/records/zol-record";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

const place = (id: string, title = id) => tripRecord({ reference: recordReference("place", id), title });

function startSearch() {
  const reads: { offset: number; reply(rows: ZolRecord[], total: number): void; fail(): void }[] = [];
  const states: RecordSearchState[] = [];
  const search = new RecordSearch(
    (offset) =>
      new Promise((resolve, reject) => {
        reads.push({
          offset,
          reply: (rows, total) => resolve({ ok: true, value: { rows, total } }),
          fail: () => reject(new Error("gone")),
        });
      }),
    (state) => states.push(state),
  );
  const shown = () => {
    const { rows, ...state } = states.at(-1)!;
    return { ...state, rows: rows.map(({ title }) => title) };
  };
  return { search, reads, states, shown };
}

test("pages are joined by record, and an empty one is the last", async () => {
  const { search, reads, shown } = startSearch();
  const first = search.load(true);
  // Only one read at a time.
  await search.load();
  reads[0]!.reply([place("a"), place("b")], 9);
  await first;
  const second = search.load();
  reads[1]!.reply([place("a", "a anew"), place("c")], 9);
  await second;
  // The second page repeats "a": the newer copy takes the old one's place, and only "c" is added.
  expect(reads.map(({ offset }) => offset)).toEqual([0, 2]);
  expect(shown()).toEqual({ rows: ["a anew", "b", "c"], total: 9, loading: false, error: null });
  const third = search.load();
  reads[2]!.reply([], 9);
  await third;
  // Four rows were received, counting the repeated one, so the empty page lowers the total from 9
  // to 4. A further load then reads nothing.
  expect(shown()).toMatchObject({ rows: ["a anew", "b", "c"], total: 4 });
  await search.load();
  expect(reads).toHaveLength(3);
});

test("only the newest read counts, and none after the end; a failure is tried again from the start", async () => {
  const { search, reads, states, shown } = startSearch();
  const old = search.load(true);
  const fresh = search.load(true);
  // The newer read is answered first, and the older reply after it is ignored.
  reads[1]!.reply([place("new")], 30);
  reads[0]!.reply([place("old")], 30);
  await Promise.all([old, fresh]);
  expect(shown().rows).toEqual(["new"]);
  const failing = search.load();
  reads[2]!.fail();
  await failing;
  expect(shown()).toEqual({ rows: [], total: 0, loading: false, error: "offline" });
  // After a failure, a plain load does nothing; only starting over reads again, from offset 0.
  await search.load();
  expect(reads).toHaveLength(3);
  const again = search.load(true);
  expect(reads[3]!.offset).toBe(0);
  search.dispose();
  // Counted after disposal, so the late reply must not publish even one more state.
  const published = states.length;
  reads[3]!.reply([place("late")], 1);
  await again;
  expect(states).toHaveLength(published);
});
