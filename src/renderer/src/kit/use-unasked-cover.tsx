import { useEffect, useState } from "react";

/** So long nobody has typed into a text before a dialog opens by itself. */
const REST_MS = 1000;
/** Whoever thinks for a moment goes on typing, and a text field of the dialog would take their words. */
const TEXT_REST_MS = 3000;
const LOOK_MS = 100;

/** Before the first key, nobody can be in the middle of typing. */
let hasTyped = false;
let typedAt = Number.NEGATIVE_INFINITY;
/** Whoever has sent a message thinks about it no longer, but may go on with the next one at once. */
let hasSent = false;
/** Where an input method is at work. Its user may look at what it offers for longer. */
let composedIn: EventTarget | null = null;

function noteKey({ target }: KeyboardEvent) {
  hasTyped = true;
  if (!(target instanceof Element && target.matches("input, textarea, [contenteditable]"))) return;
  typedAt = performance.now();
  hasSent = false;
}
function noteComposition({ type, target }: CompositionEvent) {
  composedIn = type === "compositionstart" ? target : null;
  typedAt = performance.now();
}
window.addEventListener("keydown", noteKey, true);
window.addEventListener("compositionstart", noteComposition, true);
window.addEventListener("compositionend", noteComposition, true);

const isTyping = (restMs: number) =>
  composedIn === document.activeElement || performance.now() - typedAt < (hasSent ? REST_MS : restMs);

/** For a question that holds only where the user is: who has left needn't be waited for. */
export async function untilNobodyTypes(holds: () => boolean): Promise<void> {
  while (holds() && isTyping(REST_MS)) await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
}

/** Whether nobody asked for it, and has a field for a text. */
export type Unasked = boolean | "for-text";

/** What was typed is the answer: the next question needn't wait for it. */
export function noteAnswered(): void {
  typedAt = Number.NEGATIVE_INFINITY;
}

export function noteSent(): void {
  hasSent = true;
}

/**
 * For a dialog, or a panel with a position, that opens by itself: perhaps under the pointer, or between two keys. A dialog
 * waits until nobody types, or it would take the words. What lies over it for its first half second takes the click; for as
 * long, it ignores the keys that would answer it.
 */
export function useUnaskedCover(unasked: Unasked = false, hidden = false) {
  const restMs = unasked === "for-text" ? TEXT_REST_MS : REST_MS;
  const [isNew, setNew] = useState(unasked !== false);
  const [wasTyping] = useState(hasTyped);
  const [waits, setWaits] = useState(() => unasked !== false && isTyping(restMs));
  useEffect(() => {
    if (!waits) return;
    const timer = setInterval(() => setWaits(isTyping(restMs)), LOOK_MS);
    return () => clearInterval(timer);
  }, [waits, restMs]);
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
  return { cover, ignoresKeys: isNew && wasTyping, waits: isNew && waits };
}
