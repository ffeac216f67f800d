import { isUtf8 } from "node:buffer";
import { isObject, isString } from "@shared/util/guards";
import {
  MAX_CHUNK_ID_LENGTH,
  RPC_DEFAULT_MAX_CHUNK_PAYLOAD_BYTES,
  RPC_DEFAULT_MAX_REASSEMBLED_BYTES,
} from "../limits";
import { decodeUtf8 } from "./decode-utf8";

export type Frame = Record<string, unknown>;

interface RpcChunkFrame {
  chunkId: string;
  index: number;
  count: number;
  byteLength: number;
  data: string;
}

interface Sequence extends Pick<RpcChunkFrame, "chunkId" | "count" | "byteLength"> {
  nextIndex: number;
  /** The whole frame's room, taken once: joining the pieces at the end would cost as much as parsing them. */
  bytes: Buffer;
  received: number;
}

const isIntegerIn = (value: unknown, min: number, max = Number.MAX_SAFE_INTEGER): value is number =>
  typeof value === "number" && Number.isSafeInteger(value) && value >= min && value <= max;

const isPaddedBase64 = (text: string) => text.length % 4 === 0 && /^[A-Za-z0-9+/]+={0,2}$/.test(text);

function parseFrame(bytes: Buffer): Frame {
  if (!isUtf8(bytes)) throw new Error("rpc frame is not valid UTF-8");
  const frame: unknown = JSON.parse(decodeUtf8(bytes));
  if (!isObject(frame)) throw new Error("rpc frame must be an object");
  return frame;
}

/** Joins the pieces in which an engine sends a frame too large for one line. */
export class RpcFrameDecoder {
  private maxPieceBytes = RPC_DEFAULT_MAX_CHUNK_PAYLOAD_BYTES;
  private maxReassembledBytes = RPC_DEFAULT_MAX_REASSEMBLED_BYTES;
  private sequence?: Sequence;

  hasPending(): boolean {
    return this.sequence !== undefined;
  }

  reset(): void {
    this.sequence = undefined;
  }

  /** Adopts the limits of a ready frame; a malformed one leaves the limit in force. */
  configureLimits({ maxFrameBytes, maxReassembledFrameBytes }: Frame): void {
    if (isIntegerIn(maxFrameBytes, 1)) this.maxPieceBytes = maxFrameBytes;
    if (isIntegerIn(maxReassembledFrameBytes, 1)) this.maxReassembledBytes = maxReassembledFrameBytes;
  }

  /** The whole frame after its last piece, undefined before. After a failure the caller resets the decoder. */
  push(frame: Frame): Frame | undefined {
    const { chunkId, index, count, byteLength, data } = this.readMetadata(frame);
    const bytes = this.decode(data);
    if (!this.sequence && index !== 0) throw new Error("rpc chunk sequence must start at index 0");
    this.sequence ??= {
      chunkId,
      count,
      byteLength,
      nextIndex: 0,
      bytes: Buffer.allocUnsafe(byteLength),
      received: 0,
    };

    const { sequence } = this;
    const continues =
      sequence.chunkId === chunkId && sequence.count === count && sequence.byteLength === byteLength;
    if (!continues || index !== sequence.nextIndex) throw new Error("rpc chunk sequence mismatch");
    bytes.copy(sequence.bytes, sequence.received);
    sequence.nextIndex++;
    sequence.received += bytes.length;
    if (sequence.received > byteLength) throw new Error("rpc chunk sequence exceeds declared length");
    if (sequence.nextIndex < count) return undefined;
    if (sequence.received !== byteLength) throw new Error("rpc chunk sequence length mismatch");

    this.reset();
    return parseFrame(sequence.bytes);
  }

  private readMetadata({ chunkId, index, count, byteLength, data }: Frame): RpcChunkFrame {
    const isValid =
      isString(chunkId) &&
      isIntegerIn(chunkId.length, 1, MAX_CHUNK_ID_LENGTH) &&
      isIntegerIn(count, 2, Math.ceil(this.maxReassembledBytes / this.maxPieceBytes)) &&
      isIntegerIn(index, 0, count - 1) &&
      isIntegerIn(byteLength, 1, this.maxReassembledBytes) &&
      isString(data) &&
      data !== "";
    if (!isValid) throw new Error("invalid rpc chunk metadata");
    return { chunkId, index, count, byteLength, data };
  }

  private decode(data: string): Buffer {
    // Node's decoder forgives everything; only encoding again proves the text was canonical.
    const bytes = Buffer.from(data, "base64");
    if (bytes.length <= this.maxPieceBytes && bytes.toString("base64") === data) return bytes;
    throw new Error(isPaddedBase64(data) ? "invalid rpc chunk data" : "invalid rpc chunk metadata");
  }
}
