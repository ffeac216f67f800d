import type { Image } from "@napi-rs/canvas";

/** What was recognised in a picture. Words have a confidence of about 90 out of 100, rubbish has about 35. */
export interface Recognition {
  text: string;
  confidence: number;
}

const SURE = 60;
const WORD = /[\p{L}\p{N}]{3}/u;
const LETTER = /[\p{L}\p{N}]/gu;
/** Enough to tell which way up a page in small print is. */
const MAX_PIXELS_TO_TRY = 1_500_000;
/** As photos note it: on either side, and upside down. */
const ORIENTATIONS = [6, 8, 3];

/** Short rubbish may pass for sure, but has no words. */
export const isSure = ({ text, confidence }: Recognition): boolean => confidence >= SURE && WORD.test(text);

/** A few letters that are surer than much text don't replace it. */
const worth = ({ text, confidence }: Recognition): number => confidence * (text.match(LETTER)?.length ?? 0);

/**
 * Phones note which way up a photo is, most of them in Intel's byte order. The library for text recognition looks for
 * these very bytes in Motorola's: a comment at the beginning has them for all.
 */
export function withOrientation(photo: Uint8Array, orientation: number): Buffer {
  const comment = [0xff, 0xfe, 0, 12, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation];
  return Buffer.concat([photo.subarray(0, 2), Buffer.from(comment), photo.subarray(2)]);
}

async function copyOf(picture: Image, scale: number): Promise<Buffer> {
  const { createCanvas } = await import("@napi-rs/canvas");
  const canvas = createCanvas(Math.ceil(picture.width * scale), Math.ceil(picture.height * scale));
  const context = canvas.getContext("2d");
  // What is transparent would become black.
  context.fillStyle = "white";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.toBuffer("image/jpeg", 95);
}

/** Answers the text of a picture that lies on its side or on its head, or else the one that was read as it is. */
export async function readTurned(
  image: Uint8Array,
  asItIs: Recognition,
  recognise: (image: Buffer) => Promise<Recognition>,
): Promise<string> {
  const { loadImage } = await import("@napi-rs/canvas");
  const picture = await loadImage(image);
  const scale = Math.min(1, Math.sqrt(MAX_PIXELS_TO_TRY / (picture.width * picture.height)));
  const copy = await copyOf(picture, scale);
  for (const orientation of ORIENTATIONS) {
    const found = await recognise(withOrientation(copy, orientation));
    if (!isSure(found) || worth(found) <= worth(asItIs)) continue;
    if (scale === 1) return found.text;
    return (await recognise(withOrientation(await copyOf(picture, 1), orientation))).text;
  }
  return asItIs.text;
}
