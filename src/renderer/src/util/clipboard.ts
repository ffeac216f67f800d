export function getSelectedText(): string {
  return window.getSelection()?.toString() ?? "";
}

/** False when the clipboard refused. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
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
