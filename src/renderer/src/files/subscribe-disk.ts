import type { Unsubscribe } from "@shared/util/emitter";

/** For what the watcher can't see: staging, and folders that it may not watch. */
const SAFETY_POLL_MS = 15_000;

/** Calls `look` whenever the workspace's files may have changed, but not while the page is hidden. */
export function subscribeDisk(look: () => void): Unsubscribe {
  const lookIfSeen = () => document.hidden || look();
  const timer = setInterval(lookIfSeen, SAFETY_POLL_MS);
  const unsubscribe = oruDesktop.onFileChange(lookIfSeen);
  window.addEventListener("focus", look);
  return () => {
    clearInterval(timer);
    unsubscribe();
    window.removeEventListener("focus", look);
  };
}
