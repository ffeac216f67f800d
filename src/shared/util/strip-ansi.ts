const ESC = "\u001b";
/** Colours, and what comes with them: `grep` also clears the rest of the line. */
const CONTROL_SEQUENCE = new RegExp(`${ESC}\\[[\\d;:?]*[A-Za-z]`, "g");
const HYPERLINK_SEQUENCE = new RegExp(`${ESC}\\]8;[^${ESC}]*${ESC}\\\\`, "g");

/** Terminal text without control sequences and hyperlinks; a link's visible text stays. */
export function stripAnsi(text: string): string {
  return text.replace(CONTROL_SEQUENCE, "").replace(HYPERLINK_SEQUENCE, "");
}
