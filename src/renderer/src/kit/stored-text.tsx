import { copyMarkedText } from "@renderer/util/clipboard";
import { cx } from "./class-names";
import { LongText } from "./long-text";

/** "Select all" takes the text that has the keyboard, as in a text box, and not the whole window with it. */
function selectAsWhole(text: HTMLElement | null): () => void {
  function select(event: Event): void {
    if (!text || event.target !== document.body || document.activeElement !== text) return;
    event.preventDefault();
    getSelection()?.selectAllChildren(text);
  }
  document.addEventListener("selectstart", select);
  return () => document.removeEventListener("selectstart", select);
}

/** A stored text as it is, to look at. `tall` where it is the main thing. */
export function StoredText({ tall, children }: { tall?: boolean; children: string }) {
  return (
    <pre
      ref={selectAsWhole}
      className={cx(
        "small scroll rounded-card border border-border p-3 font-[inherit] whitespace-pre-wrap wrap-anywhere",
        tall ? "max-h-[50vh]" : "max-h-60",
      )}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
      tabIndex={0}
      onCopy={copyMarkedText}
    >
      <LongText>{children}</LongText>
    </pre>
  );
}
