/*
 * Checks the two layers that carry messages between processes. Values are cut into frames by
 * toFrames and put together again by a frame reader, and must come out equal, in small pieces and
 * without change to the sender's copy. LineMemory is tested on its own, with plain strings as
 * frames, for a connection that loses some of them.
 */
import { LineMemory } from "@shared/shell/line-memory";
import { createFrameReader, toFrames } from "@shared/shell/wire-frames";
import { describe, expect, it } from "vitest";

/**
 * Packs the value as the third member of a reply, feeds the frames to a reader in order, and
 * returns what the reader hands over. It stays undefined if no message is completed.
 */
function roundTrip(value: unknown): unknown {
  let received: unknown;
  const read = createFrameReader((message) => {
    received = (message as unknown[])[2];
  });
  for (const frame of toFrames(["reply", 1, value])) read(frame);
  return received;
}

describe("values on the wire", () => {
  it.each<[string, unknown]>([
    ["absent and null", [undefined, null, { a: undefined }]],
    ["numbers beyond JSON", [Number.NaN, Number.NEGATIVE_INFINITY, 10n ** 30n]],
    ["dates and collections", new Map([[new Date(5), new Set([undefined])]])],
    ["bytes, also none", [new Uint8Array(), new Uint8Array([1, 2]), new Uint8Array([3]).buffer]],
    ["a record that looks like a tag", { $oru: ["undefined"], inner: { $oru: 1 } }],
    ["a long list", Array.from({ length: 10_000 }, (_, id) => ({ id, name: "\ud83d" }))],
    ["long lists in a long list", [...Array(5000).fill(undefined), Array(5000).fill(1), new Uint8Array([1])]],
    ["lists that are long only together", { a: Array(3000).fill(1), b: Array(3000).fill(2) }],
    ["a pair cut in two by a piece's end", `${"a".repeat(1024 * 1024 - 1)}😀b`],
  ])("keeps %s", (_name, value) => {
    expect(roundTrip(value)).toStrictEqual(value);
  });

  // JSON.parse makes __proto__ an own key, but plain assignment while rebuilding would set the
  // prototype, and "polluted" would then be found by inheritance.
  it("keeps a key named __proto__ a key", () => {
    const back = roundTrip(JSON.parse(`{"__proto__":{"polluted":true}}`)) as object;
    expect([Object.keys(back), "polluted" in back]).toEqual([["__proto__"], false]);
  });

  it("leaves the sender's value as it was", () => {
    const make = () => ({ rows: [{ at: new Date(5), tags: [undefined] }] });
    const value = make();
    roundTrip(value);
    expect(value).toStrictEqual(make());
  });

  it("sends a long list in small frames, with the members it had", () => {
    const list = Array.from({ length: 20_000 }, (_, id) => ({ id }));
    const sent = [...list];
    const frames = toFrames(["reply", 1, list]);
    // The list is emptied after toFrames returns and before a frame is read, so its members must
    // be taken at the call.
    list.length = 0;
    const messages: unknown[] = [];
    const read = createFrameReader((message) => messages.push(message));
    for (const frame of frames) {
      expect(frame.length).toBeLessThan(10_000);
      read(frame);
    }
    expect(messages).toEqual([["reply", 1, sent]]);
  });

  it("sends a large tree in small frames, although none of its lists is long", () => {
    const folder = (depth: number): object =>
      depth === 0 ? { id: 1 } : { children: Array.from({ length: 15 }, () => folder(depth - 1)) };
    // Four levels of 15 make 50,625 leaves, over 400,000 characters of JSON, while no list has
    // more than 15 members.
    const tree = folder(4);
    const longest = Math.max(...Array.from(toFrames(["reply", 1, tree]), (frame) => frame.length));
    expect(longest).toBeLessThan(JSON.stringify(tree).length / 10);
    expect(roundTrip(tree)).toEqual(tree);
  });

  it("refuses a function before the first frame, even at the end of a long list", () => {
    const list = [...Array(5000).fill(1), { run() {} }];
    expect(() => toFrames(["reply", 1, list])).toThrow("could not be cloned");
  });
});

it("a line that breaks again and again brings every frame once, and remembers few", () => {
  const confirmations: number[] = [];
  const sender = new LineMemory(() => {});
  const receiver = new LineMemory((count) => confirmations.push(count));
  const arrived: string[] = [];
  const sent = Array.from({ length: 1000 }, (_, index) => String(index));
  // isNew is given no frame, so the receiver can go only by the number of calls: ask it exactly
  // once for each arrival.
  const send = (frame: string) => receiver.isNew() && arrived.push(frame);

  for (const [index, frame] of sent.entries()) {
    sender.unconfirmed.push(frame);
    // The last frames before each break are lost, and with them some confirmations.
    if (index % 100 < 90) send(frame);
    if (index % 100 < 70) for (const count of confirmations.splice(0)) sender.forget(count);
    if (index % 100 < 99) continue;
    // In the first round frames 90 to 99 are lost, while the sender may still hold some that
    // arrived. All it holds is sent again, and isNew must let through just the lost ones, in
    // order.
    const { position } = sender;
    // Only one side knows where the other stands, so it gets some again.
    receiver.goOnFrom(position);
    for (const repeated of sender.unconfirmed) send(String(repeated));
  }
  expect(arrived).toEqual(sent);
  expect(sender.unconfirmed.length).toBeLessThan(200);
});
