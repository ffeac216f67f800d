import {
  countTroubles,
  isSameItem,
  type Place,
  searchRows,
  sectionRequest,
  sectionRows,
  withNextPage,
} from "@renderer/comms/sections/sections";
import { probeOf } from "@renderer/comms/sections/sources";
import { expect, test } from "vitest";

const groups = [
  { id: "person:ada", kind: "person" },
  { id: "trip:lisbon", kind: "trip" },
];
const reviews = { items: [{ id: "link" }], candidates: [{ name: "Party" }], recordings: [{ id: "memo" }] };
const lanes = { lanes: { to_do: { items: [{ id: "a" }] }, later: { items: "none" } } };

test.each<[Place["section"], boolean, kind: string, reply: object, ids: unknown[]]>([
  ["attention", false, "attention", lanes, ["a"]],
  ["people", false, "groups", { items: groups }, ["person:ada"]],
  ["people", true, "peopleCandidates", { items: [{ id: "candidate" }] }, ["candidate"]],
  ["topics", false, "groups", { items: groups }, ["trip:lisbon"]],
  ["topics", true, "reviews", reviews, ["link", undefined, "memo"]],
  ["topics", true, "reviews", { items: "damaged", candidates: null }, []],
])("the list of %s, reviewing: %s, asks for %s", (section, reviewing, kind, reply, ids) => {
  const place: Place = { section, reviewing, lane: "to_do" };
  expect(sectionRequest(place)).toEqual({ kind });
  expect(sectionRows(place, { ...reply }).map(({ id }) => id)).toEqual(ids);
});

test("the search looks into the names, words and addresses of a row, in any case", () => {
  const all = [{ title: "Ärzte" }, { contact_value: "ada@example.test" }, { channel: "email" }, { text: 5 }];
  expect(searchRows(all, "")).toEqual(all);
  expect(searchRows(all, "äRZ")).toEqual([all[0]]);
  expect(searchRows(all, "Ada@")).toEqual([all[1]]);
  expect(searchRows(all, " email")).toEqual([]);
});

test("rows without an id are not taken for each other", () => {
  const [one, other] = [{ name: "One" }, { name: "Other" }];
  expect([isSameItem(one, one), isSameItem(one, other), isSameItem({ id: "a" }, { id: "a" })]).toEqual([
    true,
    false,
    true,
  ]);
});

test("only sources that the user must see to are counted", () => {
  const items = ["error", "connected", "reconnect_required", "not_connected"].map((access) => ({ access }));
  expect(countTroubles({ items: [...items, { id: "ziv", access: "error" }] })).toBe(3);
  expect(countTroubles({})).toBe(0);
});

test("a further page goes to the end of the list that it belongs to", () => {
  const data = { items: [{ id: "a" }, { id: "b" }], next_cursor: "2" };
  const page = { items: [{ id: "b" }, { id: "c" }], next_cursor: "3" };
  expect(withNextPage(data, "2", page)).toEqual({
    items: [{ id: "a" }, { id: "b" }, { id: "c" }],
    next_cursor: "3",
  });
  expect(withNextPage(data, "1", page)).toBe(data);
});

test("each source finds its own line in the check of this computer", () => {
  const probe = {
    sources: [{ channel: "messages" }, { channel: "whatsapp" }],
    call_sources: [{ source: "apple" }, { source: "whatsapp" }],
  };
  expect(probeOf("calls:whatsapp", probe)).toBe(probe.call_sources[1]);
  expect(probeOf("whatsapp:wacli", probe)).toBe(probe.sources[1]);
  expect(probeOf("messages:local", probe)).toBe(probe.sources[0]);
  for (const id of ["gmail:work", "voice_memos:local", "constructor"])
    expect(probeOf(id, probe)).toBeUndefined();
});
