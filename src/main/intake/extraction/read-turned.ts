import { copyOf } from "./way-up";

/** What was recognised in a picture. Words have a confidence of about 90 out of 100, rubbish has about 35. */
export interface Recognition {
  text: string;
  confidence: number;
}

const SURE = 60;
const RUBBISH = 40;
const WORD = /[\p{L}\p{N}]{3}/u;
const LETTER = /[\p{L}\p{N}]/gu;

/** Short rubbish may pass for sure, but has no words. */
export const isSure = ({ text, confidence }: Recognition): boolean => confidence >= SURE && WORD.test(text);

/** Rubbish is worth nothing, however much there is, and a few sure letters are worth less than much text. */
const worth = ({ text, confidence }: Recognition): number =>
  Math.max(0, confidence - RUBBISH) * (text.match(LETTER)?.length ?? 0);

/**
 * Phones note which way up a photo is, most of them in Intel's byte order. The library for text recognition looks for
 * these very bytes in Motorola's: a comment at the beginning has them for all.
 */
export function withOrientation(photo: Uint8Array, orientation: number): Buffer {
  const comment = [0xff, 0xfe, 0, 12, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation];
  return Buffer.concat([photo.subarray(0, 2), Buffer.from(comment), photo.subarray(2)]);
}

/** Answers the best text that a picture has in one of these ways, or as it is. */
export async function readTurned(
  image: Uint8Array,
  asItIs: Recognition,
  ways: number[],
  recognise: (image: Buffer) => Promise<Recognition>,
): Promise<string> {
  const { loadImage } = await import("@napi-rs/canvas");
  const copy = (await copyOf(await loadImage(image), 1)).toBuffer("image/jpeg", 95);
  let best = asItIs;
  for (const way of ways) {
    const found = await recognise(withOrientation(copy, way));
    if (worth(found) > worth(best)) best = found;
    if (isSure(best)) break;
  }
  return best.text;
}
