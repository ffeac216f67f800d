import { KEPT_NUMBER_KEY, type KeptText } from "@shared/shell/page-boot";

/** A storage that is full, or refused by a policy, stays as it is; the page must start all the same. */
function attempt(change: () => void): void {
  try {
    change();
  } catch (error) {
    console.warn("Unsaved texts could not be put back", error);
  }
}

/**
 * Puts back what the browser had not written down when it died. After an orderly end its storage is the newer one, since
 * what a page keeps as it goes may no longer reach the host.
 */
export function restoreKeptTexts(texts: KeptText[]): void {
  attempt(() => {
    const held = Number(localStorage.getItem(KEPT_NUMBER_KEY));
    const newer = texts.filter(({ number }) => number > held);
    if (newer.length === 0) return;
    // What goes makes room for what comes.
    for (const { key, text } of newer) if (text === null) localStorage.removeItem(key);
    for (const { key, text } of newer) if (text !== null) attempt(() => localStorage.setItem(key, text));
    localStorage.setItem(KEPT_NUMBER_KEY, String(Math.max(...newer.map(({ number }) => number))));
  });
}
