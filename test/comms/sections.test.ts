import { conversationsReply } from "@renderer/comms/conversations/conversation";
import { connectionsReply, listItem, probeReply } from "@renderer/comms/sections/section-replies";
import {
  countTroubles,
  isSameItem,
  readSection,
  type ShownSection,
  searchItems,
  sectionItems,
  withNextPage,
} from "@renderer/comms/sections/sections";
import { probeOf } from "@renderer/comms/sections/sources";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { expect, test, vi } from "vitest";

const groups = [
  { id: "person:ada", kind: "person" },
  { id: "trip:lisbon", kind: "trip" },
];
const reviews = { items: [{ id: "link" }], candidates: [{ name: "Party" }], recordings: [{ id: "memo" }] };
const lanes = { lanes: { to_do: { items: [{ id: "a" }] }, later: { items: "none" } } };

test.each<[ShownSection["section"], boolean, kind: string, reply: object, ids: string[]]>([
  ["attention", false, "attention", lanes, ["a"]],
  ["people", false, "groups", { items: groups }, ["person:ada"]],
  ["people", true, "peopleCandidates", { items: [{ id: "candidate" }] }, ["candidate"]],
  ["topics", false, "groups", { items: groups }, ["trip:lisbon"]],
  ["topics", true, "reviews", reviews, ["link", "", "memo"]],
  ["topics", true, "reviews", { items: "damaged", candidates: null }, []],
])("the list of %s, reviewing: %s, asks for %s", async (section, reviewing, kind, reply, ids) => {
  const place: ShownSection = { section, reviewing, lane: "to_do" };
  const request = vi.fn(async () => reply as CommsEnvelope);
  const data = await readSection(place, request);
  expect(request.mock.calls).toEqual([[{ kind }]]);
  expect(sectionItems(place, data).map(({ id }) => id)).toEqual(ids);
});

test("the search looks into the names, words and addresses of an item, in any case", () => {
  const all = [
    { title: "Ärzte" },
    { contact_value: "ada@example.test" },
    { channel: "email" },
    { text: 5 },
  ].map((item) => listItem.parse(item));
  expect(searchItems(all, "")).toEqual(all);
  expect(searchItems(all, "äRZ")).toEqual([all[0]]);
  expect(searchItems(all, "Ada@")).toEqual([all[1]]);
  expect(searchItems(all, " email")).toEqual([]);
});

test("items without an id are not taken for each other", () => {
  const [one, other, first, again] = [{ name: "One" }, { name: "Other" }, { id: "a" }, { id: "a" }].map(
    (item) => listItem.parse(item),
  );
  expect([isSameItem(one!, one!), isSameItem(one!, other!), isSameItem(first!, again!)]).toEqual([
    true,
    false,
    true,
  ]);
});

test("only sources that the user must see to are counted", () => {
  const items = ["error", "connected", "reconnect_required", "not_connected"].map((access) => ({ access }));
  const reply = { items: [...items, { id: "ziv", access: "error" }] };
  expect(countTroubles(connectionsReply.parse(reply).items)).toBe(3);
});

test("a further page goes to the end of the list that it belongs to", () => {
  const pageOf = (next_cursor: string, ...ids: string[]) =>
    conversationsReply.parse({ items: ids.map((id) => ({ id })), next_cursor });
  const data = pageOf("2", "a", "b");
  const page = pageOf("3", "b", "c");
  expect(withNextPage(data, "2", page)).toEqual(pageOf("3", "a", "b", "c"));
  expect(withNextPage(data, "1", page)).toBe(data);
});

test("each source finds its own line in the check of this computer", () => {
  const probe = probeReply.parse({
    sources: [{ channel: "messages" }, { channel: "whatsapp" }],
    call_sources: [{ source: "apple" }, { source: "whatsapp" }],
  });
  expect(probeOf("calls:whatsapp", probe)).toBe(probe.call_sources[1]);
  expect(probeOf("whatsapp:wacli", probe)).toBe(probe.sources[1]);
  expect(probeOf("messages:local", probe)).toBe(probe.sources[0]);
  for (const id of ["gmail:work", "voice_memos:local", "constructor"])
    expect(probeOf(id, probe)).toBeUndefined();
});
