import { useState } from "react";

/**
 * Follows a search that something is to be chosen from. Until that is done, the form around it would be saved as it was
 * before, so it asks once: the text field is to be invalid until the browser has led the user back to it.
 */
export function useUnchosenSearch() {
  const [state, setState] = useState<"typed" | "asked" | null>(null);
  return {
    isUnchosen: state !== null,
    /** With what is searched for now, or with nothing once the user has chosen. */
    noteSearch: (text: string) => setState(text.trim() ? "typed" : null),
    /** For the text field. */
    onInvalid: () => setState((last) => last && "asked"),
    onBlur: () => setState((last) => (last === "asked" ? null : last)),
  };
}
