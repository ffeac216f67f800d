import { useContentNavigation } from "./content-navigation";
import type { ContentVisitMemory } from "./navigation-target";

const navigation = useContentNavigation.getState;

interface Following {
  /** Whether the visit has a place to come back to or to show, which waits until all of it is there. */
  isLed: boolean;
  restore(memory: ContentVisitMemory | undefined): void;
  /** Where the user is. */
  describe(): ContentVisitMemory;
}

/** Until the signal ends it: shows the place of the visit once that is there, and then remembers where the user is. */
export function followPlace(
  box: HTMLElement,
  nonce: number,
  signal: AbortSignal,
  { isLed, restore, describe }: Following,
): void {
  let isInUse = false;

  function noteUse() {
    isInUse = true;
  }

  function remember() {
    // A view that is on its way out may still scroll.
    if (navigation().target?.nonce === nonce) navigation().remember(nonce, describe());
  }

  function restoreOnceReady() {
    if (isLed && box.querySelector('[data-navigation-ready="false"]')) return;
    observer.disconnect();
    if (isInUse) navigation().remember(nonce, { scrollTop: box.scrollTop });
    restore(navigation().visits[nonce]);
    box.addEventListener("scroll", remember, { signal });
    box.addEventListener("toggle", remember, { signal, capture: true });
  }

  const observer = new MutationObserver(restoreOnceReady);
  observer.observe(box, { subtree: true, childList: true, attributeFilter: ["data-navigation-ready"] });
  signal.addEventListener("abort", () => observer.disconnect());
  for (const use of ["wheel", "keydown", "mousedown"] as const)
    box.addEventListener(use, noteUse, { signal, passive: true });
  restoreOnceReady();
}
