import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import { stripInjectedPreamble } from "./planning-preamble";

const PREVIEW_CODE_POINTS = 120;

/** Counts code points, so a cut never splits a surrogate pair. */
export function truncateTitle(text: string, max: number): string {
  // A code point takes at most two units: this much of the text tells whether it is too long.
  const points = [...text.slice(0, max * 2 + 1)];
  return points.length <= max ? text : `${points.slice(0, max).join("")}…`;
}

/** What the user wrote of a stored prompt, without the preamble before it and the files attached to it. */
export function userWords(prompt: string): string {
  return splitAttachedFiles(stripInjectedPreamble(prompt)).text;
}

/** The user's words of a prompt as one short line, or null when there are none. */
export function sessionPreview(prompt: string): string | null {
  const line = userWords(prompt).replace(/\s+/g, " ").trim();
  return line ? truncateTitle(line, PREVIEW_CODE_POINTS) : null;
}
