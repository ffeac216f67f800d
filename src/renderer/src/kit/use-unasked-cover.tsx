import { useState } from "react";

/** Before the first key, nobody can be in the middle of typing. */
let hasTyped = false;
function noteTyping() {
  hasTyped = true;
}
window.addEventListener("keydown", noteTyping, { capture: true, once: true });

/**
 * For a dialog, or a panel with a position, that opens by itself: perhaps under the pointer, or between two keys. What lies
 * over it for its first half second takes the click; for as long, a dialog ignores the keys that would answer it.
 */
export function useUnaskedCover(unasked = false, hidden = false) {
  const [isNew, setNew] = useState(unasked);
  const [wasTyping] = useState(hasTyped);
  // Whoever hides it has seen it, and asks for it the next time.
  if (isNew && hidden) setNew(false);
  const cover = isNew && (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div
      className="cover"
      onMouseDown={(event) => event.preventDefault()}
      onAnimationEnd={() => setNew(false)}
    />
  );
  return { cover, ignoresKeys: isNew && wasTyping };
}
