import { isInDialog } from "@renderer/kit/dialog-focus";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useAppStore } from "@renderer/store/app-store";
import { keyName } from "@shared/shell/browser-keys";
import { useEffect, useState } from "react";

/** Ctrl/Cmd+F opens the find bar or returns to it; with Shift it toggles the file search. */
export function useFindBar(chatVisible: boolean) {
  const [requests, setRequests] = useState(0);

  useEffect(() => {
    if (!chatVisible) return;
    function onKeyDown(event: KeyboardEvent) {
      if (!(event.ctrlKey || event.metaKey) || keyName(event) !== "F" || isImeComposing(event)) return;
      // The editor has a search of its own.
      if (event.defaultPrevented) return;
      event.preventDefault();
      const { fileSearchOpen, toggleFileSearch } = useAppStore.getState();
      const closesFileSearch = event.shiftKey && fileSearchOpen;
      // Behind a dialog, the bar would take the user's keys unseen.
      if (isInDialog(event.target) && !closesFileSearch) return;
      if (event.shiftKey) toggleFileSearch();
      else setRequests((count) => count + 1);
    }
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [chatVisible]);

  return { open: requests > 0, focusNonce: requests, close: () => setRequests(0) };
}
