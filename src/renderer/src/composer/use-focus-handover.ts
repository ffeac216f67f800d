import { focusUnlessInDialog } from "@renderer/kit/dialog-focus";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { useEffect, useLayoutEffect } from "react";
import { isComposerDisabled } from "./composer-state";
import type { TextBoxRef } from "./text-box";

const isRequested = () => useAppStore.getState().composerFocusRequested;

/** Where the focus was asked for, the request is met; anywhere else the user has moved on. */
function dropRequests(): void {
  const { composerFocusRequested, terminalFocusRequested } = useAppStore.getState();
  if (composerFocusRequested || terminalFocusRequested)
    useAppStore.setState({ composerFocusRequested: false, terminalFocusRequested: false });
}

/** Keeps the focus in the text box while the composer moves or is disabled, and serves requests for it. */
export function useFocusHandover(textBox: TextBoxRef): void {
  const canServe = useAppStore(
    (state) => state.composerFocusRequested && !isComposerDisabled(state) && state.currentView === "chat",
  );

  useLayoutEffect(() => {
    const box = textBox.current;
    // Unless it goes to the terminal of the project that comes.
    const passFocusOn = () =>
      document.activeElement === box &&
      !useAppStore.getState().terminalFocusRequested &&
      requestComposerFocus();

    // Not a frame later: keys typed right after the first prompt would be lost.
    if (isRequested()) focusUnlessInDialog(box);
    document.addEventListener("focusin", dropRequests);
    // A disabled field loses the focus without a word, so this has to be seen before it is drawn.
    const unsubscribe = useAppStore.subscribe((state, previous) => {
      if (isComposerDisabled(state) && !isComposerDisabled(previous)) passFocusOn();
    });
    return () => {
      unsubscribe();
      document.removeEventListener("focusin", dropRequests);
      passFocusOn();
    };
  }, [textBox]);

  useEffect(() => {
    if (!canServe) return;
    const frame = requestAnimationFrame(() => {
      focusUnlessInDialog(textBox.current);
      if (document.activeElement === textBox.current) dropRequests();
    });
    return () => cancelAnimationFrame(frame);
  }, [canServe, textBox]);
}
