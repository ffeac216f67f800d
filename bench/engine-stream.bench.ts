/*
 * Measures how fast the host takes in what an engine writes: 20,000 small deltas in one case, one
 * message of about 30 MB cut into pieces in the other. The frames go to a file beside a stub
 * engine, which sends them all when an abort command comes, and only then its response. So each
 * case builds its frames and starts the engine first, and what it times is a single abort.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { RPC_DEFAULT_MAX_CHUNK_PAYLOAD_BYTES } from "@main/engine/limits";
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { startEngineHost } from "@test/engine/engine-host";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";
import { bestOf, millisecondsOf } from "./timing";

const DELTAS = 20_000;
const REPLY_BYTES = 30_000_000;

// Its output is ready-made, so the figures hold the host's work and the pipe, not an engine's own.
const REPLAY_ENGINE = `
const output = require("node:fs").readFileSync(__dirname + "/output");
require("node:readline").createInterface({ input: process.stdin }).on("line", (line) => {
  const { type, id } = JSON.parse(line);
  if (type === "abort") process.stdout.write(output);
  process.stdout.write(JSON.stringify({ type: "response", id, success: true }) + "\\n");
});`;

/**
 * The script finds the output beside itself through __dirname, so both files share a folder. They
 * and the override must be in place before the start.
 */
async function hostReplaying(frames: object[]) {
  const host = await startEngineHost();
  const folder = tempDir();
  writeFileSync(join(folder, "output"), frames.map((frame) => `${JSON.stringify(frame)}\n`).join(""));
  writeFileSync(join(folder, "oru.js"), REPLAY_ENGINE);
  setOruExecutableOverride(join(folder, "oru.js"), "oru");
  await host.bridge.oru.start();
  return host;
}

/**
 * Cuts by bytes, not characters, so a piece may end inside the three bytes of a dash, which base64
 * carries unharmed. Each piece gives the length of the whole in byteLength. With a size of 4, 10
 * bytes make 3 pieces, the last with bytes 8 and 9.
 */
function inPieces(bytes: Buffer): object[] {
  const size = RPC_DEFAULT_MAX_CHUNK_PAYLOAD_BYTES;
  const count = Math.ceil(bytes.length / size);
  return Array.from({ length: count }, (_, index) => {
    const data = bytes.toString("base64", index * size, (index + 1) * size);
    return { type: "rpc_chunk", chunkId: "c", index, count, byteLength: bytes.length, data };
  });
}

it("streams deltas from the engine's lines to the bridge", async () => {
  const delta = { type: "message_update", assistantMessageEvent: { type: "text_delta", delta: "abc" } };
  const { bridge, heard } = await hostReplaying(Array(DELTAS).fill(delta));
  // Enabled only now, so that the start of the host does not count as a block. Its figures are in
  // nanoseconds.
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const perSecond = (DELTAS * 1000) / (await millisecondsOf(bridge.commands.abort));
  const blockedMs = delay.max / 1e6;

  console.info(`deltas: ${Math.round(perSecond)} a second, longest block ${blockedMs.toFixed(1)} ms`);
  // Each delta has three characters, so the offsets must run 0, 3, 6 and so on to 59,997. A lost,
  // doubled or misplaced delta breaks the row.
  const offsets = heard("message_update").map(
    ({ assistantMessageEvent: update }) => update?.type === "text_delta" && update.offset,
  );
  expect(offsets).toEqual(Array.from({ length: DELTAS }, (_, index) => index * 3));
  expect(perSecond).toBeGreaterThan(80_000);
  expect(blockedMs).toBeLessThan(50);
});

it("reads a large conversation that comes in pieces", async () => {
  const message = (index: number) => ({
    role: "assistant",
    content: [
      {
        type: "text",
        text: `${index}: ${'I changed "a.md" — see:\n  const title = read(path);\n'.repeat(8)}`,
      },
    ],
    model: "stub-large",
    usage: { input: index, output: 30 },
    stopReason: "stop",
    timestamp: 1_767_322_446_000 + index,
  });
  const length = Math.ceil(REPLY_BYTES / Buffer.byteLength(JSON.stringify(message(10_000))));
  const bytes = Buffer.from(
    JSON.stringify({ type: "large", messages: Array.from({ length }, (_, index) => message(index)) }),
  );
  const oru = (await hostReplaying(inPieces(bytes))).context.getActiveOru();
  // Whatever else listens to the engine's events would add its own work to the time.
  oru.removeAllListeners();

  const text = bytes.toString();
  const parseMs = await bestOf(() => JSON.parse(text));
  // The limit rests on this figure, as the host too begins with bytes that it must decode.
  const parseBytesMs = await bestOf(() => JSON.parse(bytes.toString()));
  const replyMs = await bestOf(() => oru.sendCommand({ type: "abort" }));

  console.info(
    `30 MB in pieces: ${replyMs.toFixed(0)} ms, ${(replyMs / parseBytesMs).toFixed(1)} times parsing its bytes once`,
    `(${(replyMs / parseMs).toFixed(1)} times parsing the decoded text)`,
  );
  expect(replyMs / parseBytesMs).toBeLessThan(2);
});
