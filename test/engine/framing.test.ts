/*
 * Checks the way from bytes to frames: `LineSplitter` cuts the stream into lines, `parseLine`
 * reads one, and `RpcFrameDecoder` joins a frame that was sent in pieces. Splitter and decoder
 * keep unfinished input between pushes, so one instance belongs to one stream.
 */
import { LineSplitter, OVERLONG_LINE } from "@main/engine/rpc/line-splitter";
import { parseLine } from "@main/engine/rpc/parse-line";
import { type Frame, RpcFrameDecoder } from "@main/engine/rpc/rpc-frame-decoder";
import { describe, expect, it } from "vitest";

describe("lines", () => {
  it("are the same wherever the reads cut the stream", () => {
    // Only a line feed ends a line: U+2028 and a lone carriage return stay inside. A carriage
    // return at the end of a line is dropped, blank lines are skipped, and `flush` hands over the
    // last line without its line feed.
    const bytes = Buffer.from("好\u2028a\rb\r\n\n\r\n🙂\nlast\r");
    // From single bytes, which split the characters of several bytes, up to the whole text at
    // once.
    for (let size = 1; size <= bytes.length; size++) {
      const splitter = new LineSplitter();
      const lines: string[] = [];
      for (let at = 0; at < bytes.length; at += size)
        lines.push(...splitter.push(bytes.subarray(at, at + size)));
      expect([...lines, ...splitter.flush()]).toEqual(["好\u2028a\rb", "🙂", "last"]);
    }
  });

  it("are dropped when they grow without end, which costs no other line", () => {
    const splitter = new LineSplitter();
    const megabyte = Buffer.alloc(1 << 20, "x");
    const lines = splitter.push(Buffer.from("before\n"));
    // 540 MiB without a line feed, more than V8 can hold in one string. What these pushes return
    // is ignored, so the marker must come only when the line ends.
    for (let count = 0; count < 540; count++) splitter.push(megabyte);
    lines.push(...splitter.push(Buffer.from("xx\nafter\nla")), ...splitter.push(Buffer.from("st\n")));
    expect(lines).toEqual(["before", OVERLONG_LINE, "after", "last"]);
  });
});

// The data stands in a different setting each time: with an escaped slash, before another key,
// after a nested object with a `data` of its own, or in a frame of another type.
it.each([
  '{"type":"rpc_chunk","data":"QQ=="}',
  '{"type":"rpc_chunk","data":"QQ\\/="}',
  '{"type":"rpc_chunk","data":"QQ==","chunkId":"c"}',
  '{"type":"rpc_chunk","in":{"a":1,"data":"x"},"data":"QQ=="}',
  '{"type":"other","data":"QQ=="}',
])("reads %s as JSON does", (line) => expect(parseLine(line)).toEqual(JSON.parse(line)));

/**
 * `cut` counts bytes, not characters, and `byteLength` is that of the whole content in both
 * pieces.
 */
function pieces(content: string | Buffer, cut = 1): [Frame, Frame] {
  const bytes = Buffer.from(content);
  const piece = (part: Buffer, index: number) => ({
    chunkId: "c",
    index,
    count: 2,
    byteLength: bytes.length,
    data: part.toString("base64"),
  });
  return [piece(bytes.subarray(0, cut), 0), piece(bytes.subarray(cut), 1)];
}

const pushAll = (frames: Frame[], decoder = new RpcFrameDecoder()) =>
  frames.map((frame) => decoder.push(frame));

describe("chunked frames", () => {
  const [first, second] = pieces('{"a":1}');
  // Both pieces get the same change, so they still agree with each other and only the changed
  // value can be at fault.
  const both = (change: Frame) => [first, second].map((piece) => ({ ...piece, ...change }));

  it("are joined, also when cut inside a character", () => {
    // Byte 6 is the first of the three bytes of 好, so a cut at 7 leaves one in the first piece and
    // two in the second. Decoding has to wait until the pieces are joined.
    expect(pushAll(pieces('{"a":"好"}', 7))).toEqual([undefined, { a: "好" }]);
  });

  // The last column is a part of the message. 65 pieces and an id of 129 characters are refused.
  // "QR==" decodes to the same byte as "QQ==" but has stray bits set, so it isn't canonical. The
  // content is 7 bytes long, which a declared length of 3 falls short of and one of 30 exceeds.
  it.each<[string, Frame[], string]>([
    ["one piece only", both({ count: 1 }), "metadata"],
    ["too many pieces", both({ count: 65 }), "metadata"],
    ["a long id", both({ chunkId: "x".repeat(129) }), "metadata"],
    ["no padding", both({ data: "QQ" }), "metadata"],
    ["base64url", both({ data: "-_-_" }), "metadata"],
    ["no data", both({ data: "" }), "metadata"],
    ["data that isn't canonical", both({ data: "QR==" }), "invalid rpc chunk data"],
    ["a lost start", [second], "must start at index 0"],
    ["a second start", [first, first], "sequence mismatch"],
    ["another id", [first, { ...second, chunkId: "d" }], "sequence mismatch"],
    ["too many bytes", both({ byteLength: 3 }), "exceeds declared length"],
    ["too few bytes", both({ byteLength: 30 }), "length mismatch"],
    ["broken UTF-8", pieces(Buffer.from('{"a":"\xff"}', "latin1")), "UTF-8"],
    ["a list", pieces("[1]"), "must be an object"],
  ])("are refused with %s", (_, frames, message) => {
    expect(() => pushAll(frames)).toThrow(message);
  });

  it("keep to the limits of a ready frame, unless those are malformed", () => {
    const decoder = new RpcFrameDecoder();
    decoder.configureLimits({ maxFrameBytes: 40, maxReassembledFrameBytes: 100 });
    // A fraction and a string are no valid limits, so the earlier pair stays in force: 100 / 40 is
    // 2.5, which allows three pieces but not four.
    decoder.configureLimits({ maxFrameBytes: 1.5, maxReassembledFrameBytes: "900" });
    expect(() => decoder.push({ ...first, count: 4 })).toThrow("metadata");
    expect(decoder.push({ ...first, count: 3 })).toBeUndefined();
  });
});
