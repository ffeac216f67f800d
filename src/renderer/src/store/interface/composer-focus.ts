import { focusUnlessInDialog } from "@renderer/kit/dialog-focus";
import { useAppStore } from "../app-store";

/** The composer takes the focus as soon as it is on view and can be typed in. */
export const requestComposerFocus = () => useAppStore.setState({ composerFocusRequested: true });

/** The same, and at once if it can: the next key would press whatever has the focus until then. */
export function focusComposer(): void {
  requestComposerFocus();
  focusUnlessInDialog(document.querySelector<HTMLElement>("[data-composer] textarea"));
}
