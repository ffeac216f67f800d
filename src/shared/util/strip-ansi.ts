const ESC = "\u001b";
const COLOR_SEQUENCE = new RegExp(`${ESC}\\[[\\d;]*m`, "g");
const HYPERLINK_SEQUENCE = new RegExp(`${ESC}\\]8;[^${ESC}]*${ESC}\\\\`, "g");

/** Terminal text without colours and hyperlinks; a link's visible text stays. */
export function stripAnsi(text: string): string {
  return text.replace(COLOR_SEQUENCE, "").replace(HYPERLINK_SEQUENCE, "");
}
