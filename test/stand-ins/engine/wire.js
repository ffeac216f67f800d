/*
 * Exchanges JSON frames with the host, one per line, over standard input and output. Outgoing
 * frames pass through `send`, which logs them and, once `startChunking` has been called, splits
 * those above the size limit. Incoming text is cut into lines by `onCommand`, which logs each
 * frame before handing it to the listener.
 */
import { randomUUID } from "node:crypto";
import { log } from "./log.js";

export const MAX_FRAME_BYTES = 1_048_576;
export const MAX_REASSEMBLED_FRAME_BYTES = 67_108_864;

let chunking = false;

// A host that has gone away also ends the input, and that decides what happens.
process.stdout.on("error", () => {});

export function writeLine(line) {
  process.stdout.write(`${line}\n`);
}

export function startChunking() {
  chunking = true;
}

/**
 * Cuts the encoded bytes, not the text, so a character may be split between two chunks. The
 * receiver has to join the bytes of all chunks before decoding; 2.5 MiB arrive as three.
 */
function writeChunks(bytes) {
  const frame = { type: "rpc_chunk", chunkId: randomUUID() };
  const count = Math.ceil(bytes.length / MAX_FRAME_BYTES);
  for (let index = 0; index < count; index++) {
    const data = bytes.toString("base64", index * MAX_FRAME_BYTES, (index + 1) * MAX_FRAME_BYTES);
    writeLine(JSON.stringify({ ...frame, index, count, byteLength: bytes.length, data }));
  }
}

export function send(frame) {
  log("out", { frame });
  const line = JSON.stringify(frame);
  if (chunking && Buffer.byteLength(line) > MAX_FRAME_BYTES) writeChunks(Buffer.from(line));
  else writeLine(line);
}

export function respond({ id, type }, data) {
  send({ type: "response", id, command: type, success: true, data });
}

export function refuse({ id, type }, error) {
  send({ type: "response", id, command: type, success: false, error });
}

export function onCommand(listener) {
  let unfinished = "";
  process.stdin.setEncoding("utf8").on("data", (chunk) => {
    const lines = (unfinished + chunk).split("\n");
    // The piece after the last newline may be half a frame, so it waits for the next chunk; it is
    // empty when the chunk ended on a newline.
    unfinished = lines.pop();
    for (const line of lines.filter((text) => text.trim())) {
      const frame = JSON.parse(line);
      log("in", { frame });
      listener(frame);
    }
  });
}

/** Ends the process once everything written has left the pipe. Never settles, so nothing runs on after it. */
export function exit(code) {
  return new Promise(() => process.stdout.write("", () => process.exit(code)));
}
