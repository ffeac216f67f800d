import { useAppStore } from "../app-store";

/** The composer takes the focus as soon as it is on view and can be typed in. */
export const requestComposerFocus = () => useAppStore.setState({ composerFocusRequested: true });
