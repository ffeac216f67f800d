/**
 * A message on the socket is one text frame of JSON, preceded by its attachments: texts and bytes in binary pieces,
 * lists in slices of JSON. So neither side's event loop stands still for a huge one, and one side reads while the
 * other still writes.
 */
import { type Attachment, decodeValue, encodeValue, type OutgoingAttachment } from "./wire-values";

/** How many frames have arrived at the sender. */
type Confirmation = [kind: "received", count: number];

export type PageMessage =
  | Confirmation
  | [kind: "call", id: number, channel: string, args: unknown[]]
  | [kind: "message", channel: string, args: unknown[]];

export type HostMessage =
  | Confirmation
  | [kind: "reply", id: number, value: unknown]
  | [kind: "failure", id: number, message: string]
  | [kind: "event", channel: string, payload: unknown];

export type Frame = string | Uint8Array<ArrayBuffer>;

// Small enough that the memory of one piece serves the next.
const PIECE_LENGTH = 64 * 1024;

/** A text frame is a message, which is an array, or one of these. */
interface Slice {
  items: unknown[];
  isLast: boolean;
}

// A binary frame begins with two bytes: one of these kinds, and whether it ends its attachment.
const BYTES = 0;
const TEXT = 1;
/** UTF-8 has no form for half a surrogate pair; such a piece travels as a JSON string. */
const ESCAPED_TEXT = 2;
const HEADER_LENGTH = 2;

const LONE_SURROGATE = /\p{Surrogate}/u;
const encoder = new TextEncoder();
const decoder = new TextDecoder("utf-8", { ignoreBOM: true });

function encodePiece(
  attachment: string | Uint8Array,
  start: number,
  end: number,
): [kind: number, body: Uint8Array] {
  if (attachment instanceof Uint8Array) return [BYTES, attachment.subarray(start, end)];
  const text = attachment.slice(start, end);
  return LONE_SURROGATE.test(text)
    ? [ESCAPED_TEXT, encoder.encode(JSON.stringify(text))]
    : [TEXT, encoder.encode(text)];
}

function* piecesOf(attachment: string | Uint8Array): Generator<Frame, void> {
  let start = 0;
  do {
    const [kind, body] = encodePiece(attachment, start, start + PIECE_LENGTH);
    start += PIECE_LENGTH;
    const frame = new Uint8Array(HEADER_LENGTH + body.length);
    frame.set([kind, Number(start >= attachment.length)]);
    frame.set(body, HEADER_LENGTH);
    yield frame;
  } while (start < attachment.length);
}

function* slicesOf(slices: unknown[][]): Generator<Frame, void> {
  for (const [at, items] of slices.entries())
    yield JSON.stringify({ items, isLast: at === slices.length - 1 } satisfies Slice);
}

function* framesOf(json: string, attachments: OutgoingAttachment[]): Generator<Frame, void> {
  for (const attachment of attachments) {
    yield* Array.isArray(attachment) ? slicesOf(attachment) : piecesOf(attachment);
  }
  yield json;
}

/** Throws at once if a value can't be cloned; the frames are made as they are asked for. */
export function toFrames(message: PageMessage | HostMessage): Generator<Frame, void> {
  const { json, attachments } = encodeValue(message);
  return framesOf(json, attachments);
}

function joinBytes(pieces: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return whole;
}

/** Returns the function that takes each frame as it arrives. */
export function createFrameReader(
  onMessage: (message: unknown) => void,
): (frame: string | Uint8Array) => void {
  const attachments: Attachment[] = [];
  const bytes: Uint8Array[] = [];
  let items: unknown[] = [];
  let text = "";

  function readSlice(slice: Slice) {
    for (const item of slice.items) items.push(item);
    if (!slice.isLast) return;
    attachments.push(items);
    items = [];
  }

  function readPiece(frame: Uint8Array) {
    const [kind, isLast] = frame;
    const body = frame.subarray(HEADER_LENGTH);
    if (kind === BYTES) {
      bytes.push(body);
      if (isLast) attachments.push(joinBytes(bytes.splice(0)));
    } else {
      text += kind === TEXT ? decoder.decode(body) : JSON.parse(decoder.decode(body));
      if (!isLast) return;
      attachments.push(text);
      text = "";
    }
  }

  return (frame) => {
    if (typeof frame !== "string") readPiece(frame);
    else if (frame.startsWith("{")) readSlice(JSON.parse(frame));
    else onMessage(decodeValue(frame, attachments.splice(0)));
  };
}
