import { KEPT_NUMBER_KEY } from "@shared/shell/page-boot";
import { localKeys, readLocal, removeLocal, writeLocal } from "./local-storage";

/** The texts that the host's disk refused when it was last asked. */
const refused = new Set<string>();

async function handToHost(key: string, text: string | null, number: number): Promise<void> {
  try {
    if (await oruDesktop.ui.keepText(key, text, number)) refused.delete(key);
    else refused.add(key);
  } catch {
    // No answer is not a refusal, and the text stands in local storage.
  }
}

/**
 * Keeps what the user has typed until it is saved or given up; null forgets it. Local storage has it at once, for
 * whoever reads the key next, and the host in a file, which also outlives the browser's death and puts the text back
 * before the page starts again. False when this device refuses; `onAnswer` hears the same once the host has answered.
 */
export function keepText(key: string, text: string | null, onAnswer?: (isKept: boolean) => void): boolean {
  const isHeld = text === null ? removeLocal(key) : writeLocal(key, text);
  const number = Number(readLocal(KEPT_NUMBER_KEY)) + 1;
  // After the text: the browser may write down the one without the other.
  if (isHeld) writeLocal(KEPT_NUMBER_KEY, String(number));
  const isKept = () => isHeld && !refused.has(key);
  void handToHost(key, text, number).then(() => onAnswer?.(isKept()));
  return isKept();
}

/** With the id of a workspace: how the keys of the drafts begin that the pages in its folder have. */
export const pageDraftPrefix = (scope: string) => `content-draft:${scope}:`;

export const hasPageDrafts = (workspaceId: string): boolean =>
  localKeys().some((key) => key.startsWith(pageDraftPrefix(workspaceId)));
