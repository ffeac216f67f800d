/** In the window's session storage, which outlives a reload but not the window. */
const RESTORED_KEY = "oru-desktop.local-storage-restored";

/** Puts back what the browser had not written down when it died. A page that loads anew has newer entries itself. */
export function restoreLocalStorage(entries: Record<string, string | null>): void {
  try {
    if (sessionStorage.getItem(RESTORED_KEY)) return;
    sessionStorage.setItem(RESTORED_KEY, "yes");
    for (const [key, value] of Object.entries(entries)) {
      if (value === null) localStorage.removeItem(key);
      else localStorage.setItem(key, value);
    }
  } catch (error) {
    // A storage that is full keeps what it has; the page must start all the same.
    console.warn("Local storage could not be restored", error);
  }
}
