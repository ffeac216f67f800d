import { validFileName } from "@shared/intake/file-intake";

/** What file systems take as a name. */
const MAX_NAME_BYTES = 255;

/** A name that a document can be kept under, with its ending. A sender may call an attachment anything. */
export function keptFileName(name: string): string {
  // Some systems write "ü" as two characters, and then no search would find the name.
  const clean = name.normalize().replace(/[/\\\p{Cc}]+/gu, "-");
  // Other words may follow a full stop, too.
  const ending = /\.\w{1,10}$/.exec(clean)?.[0] ?? "";
  const letters = [...clean.slice(0, Math.min(MAX_NAME_BYTES, clean.length - ending.length))];
  const fits = (file: string) => validFileName(file) && Buffer.byteLength(file) <= MAX_NAME_BYTES;
  while (letters.length > 1 && !fits(letters.join("") + ending)) letters.pop();
  return letters.join("") + ending;
}
