export function getSelectedText(): string {
  return window.getSelection()?.toString() ?? "";
}

/** Without its blanks, since the system may give back other line ends. */
const lettersOf = (text: string) => text.replace(/\s+/g, "");

/** What was last copied, if that was code: the clipboard doesn't tell. Another program may have filled it since. */
let copiedCode = "";

export const isCopiedCode = (text: string) => copiedCode !== "" && lettersOf(text) === copiedCode;

function forgetCode() {
  copiedCode = "";
}

function rememberCode(code: string): void {
  copiedCode = lettersOf(code);
  for (const type of ["copy", "cut"])
    window.addEventListener(type, forgetCode, { capture: true, once: true });
}

type Copying = Pick<ClipboardEvent, "currentTarget" | "clipboardData" | "preventDefault">;

/** A selection that goes on beyond the code is an answer. */
function isMarkedWithin(element: EventTarget | null): boolean {
  const selection = getSelection();
  if (!(element instanceof Element) || !selection?.rangeCount) return false;
  return element.contains(selection.getRangeAt(0).commonAncestorContainer);
}

/** For an element that shows nothing but code. */
export function rememberMarkedCode({ currentTarget, clipboardData }: Copying): void {
  const code = clipboardData?.getData("text/plain") || getSelectedText();
  // With nothing marked, the clipboard stays as it is.
  if (code && isMarkedWithin(currentTarget)) rememberCode(code);
}

/** For a text that is shown as code: the browser would say that it is some. */
export function copyMarkedText(event: Copying): void {
  const text = getSelectedText();
  if (!text || !isMarkedWithin(event.currentTarget)) return;
  event.clipboardData?.setData("text/plain", text);
  event.preventDefault();
}

/** Agents put letters and drafts in fences, too. By the name of a fence's language, or of a file. */
export const isTextName = (name: string) => /^$|(^|\.)(te?xt|markdown|mdx?|csv|log)$/i.test(name);

/** False when the clipboard refused. */
export async function copyText(text: string, isCode = false): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    if (isCode) rememberCode(text);
    else forgetCode();
    return true;
  } catch {
    return false;
  }
}

/** Hands the clipboard's text to `insert`; a refusal is ignored. */
export async function pasteWith(insert: (text: string) => void): Promise<void> {
  try {
    insert(await navigator.clipboard.readText());
  } catch {
    // Nothing to paste.
  }
}
