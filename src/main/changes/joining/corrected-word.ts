import { HALF } from "@shared/matching/matches";
import { commonPlaces } from "@shared/util/common-places";

/** "flie" and "fly" are one word, and so are "map" and "Maps." But each number is another one. */
export function isCorrected(word: string, next: string): boolean {
  const [letters = [], others = []] = [word, next].map(
    (text) => text.toLowerCase().match(/[\p{L}\p{N}]/gu) ?? [],
  );
  const numbers = [letters, others].map((signs) => signs.filter((sign) => /\d/.test(sign)).join(""));
  const common = commonPlaces(letters, others).length;
  return numbers[0] === numbers[1] && 2 * common >= HALF * (letters.length + others.length);
}
