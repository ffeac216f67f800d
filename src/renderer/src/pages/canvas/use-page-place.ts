import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { followPlace } from "@renderer/navigation/follow-place";
import { useLayoutEffect } from "react";

const navigation = useContentNavigation.getState;

/** Puts the scroll box of a page back to where the user left it in this visit. Else nobody is taken elsewhere. */
export function usePagePlace(box: HTMLElement | null, pageId: string): void {
  const nonce = useContentNavigation(({ target }) => target?.nonce ?? 0);
  useLayoutEffect(() => {
    const { visits, remember } = navigation();
    const memory = visits[nonce];
    // Another page of the same visit begins at its top.
    if (memory && memory.pageId !== pageId) remember(nonce, { pageId, scrollTop: undefined });
  }, [nonce, pageId]);

  useLayoutEffect(() => {
    if (!box) return;
    const listening = new AbortController();
    followPlace(box, nonce, listening.signal, {
      isLed: navigation().visits[nonce]?.scrollTop !== undefined,
      restore(memory) {
        if (memory?.scrollTop !== undefined) box.scrollTop = memory.scrollTop;
      },
      describe: () => ({ scrollTop: box.scrollTop }),
    });
    return () => listening.abort();
  }, [box, nonce]);
}
