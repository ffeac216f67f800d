import { isImeComposing } from "@renderer/kit/ime-composing";
import { useAppStore } from "@renderer/store/app-store";
import { useEffect, useEffectEvent } from "react";
import type { TextBoxRef } from "./text-box";

function isAbortShortcut(event: KeyboardEvent): boolean {
  // A held key that has just closed a popup must not go on to stop the turn.
  return (
    event.key === "Escape" && !event.defaultPrevented && !event.repeat && useAppStore.getState().isStreaming
  );
}

/** Enter in the text box sends. An Escape that nothing else took stops the turn, wherever the focus is. */
export function useChatKeyboard(onSend: () => void, onAbort: () => void, textBox: TextBoxRef): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (isImeComposing(event)) return;
    if (isAbortShortcut(event)) {
      event.preventDefault();
      onAbort();
    } else if (event.key === "Enter" && !event.shiftKey && event.target === textBox.current) {
      event.preventDefault();
      onSend();
    }
  });

  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listener);
    return () => window.removeEventListener("keydown", listener);
  }, []);
}
