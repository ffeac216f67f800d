// Some conversation may hold or end the window while it is drawn, and the next start would open the same again.
import { useAppStore } from "@renderer/store/app-store";
import { readLocal } from "@renderer/util/local-storage";
import { nextFrame } from "@renderer/util/time-slices";
import { keepText } from "@renderer/util/unsaved-text";

const UNDRAWN_KEY = "oru-desktop.undrawn-conversation";
/** From when a conversation is opened until it is drawn, or the page is left in good order. */
const OPENED = "opened";
/** From a start that left it alone until any other conversation is drawn; until then it is still the last one. */
const AVOIDED = "avoided";

/** An answer that streams right away leaves the page no idle moment. */
const IDLE_PATIENCE_MS = 500;

const isUndrawn = () => readLocal(UNDRAWN_KEY) !== null;
const forget = () => void keepText(UNDRAWN_KEY, null);

/** To be called once, as the page starts. True when the last conversation ended a page before it was drawn. */
export function watchFirstDrawings(): boolean {
  const wasUndrawn = isUndrawn();
  if (wasUndrawn) keepText(UNDRAWN_KEY, AVOIDED);
  useAppStore.subscribe(({ messages }, before) => {
    // A history comes as a whole, where a new conversation begins with one line.
    if (messages.length > 1 && before.messages.length === 0) keepText(UNDRAWN_KEY, OPENED);
  });
  window.addEventListener("pagehide", () => readLocal(UNDRAWN_KEY) === OPENED && forget());
  return wasUndrawn;
}

/** After messages were put into the page, which the browser has yet to lay out and paint. */
export async function awaitFirstDrawing(): Promise<void> {
  const isConversation = useAppStore.getState().messages.some(({ role }) => role !== "system");
  if (!isConversation || !isUndrawn()) return;
  if (!document.hidden) await nextFrame();
  requestIdleCallback(forget, { timeout: IDLE_PATIENCE_MS });
}
