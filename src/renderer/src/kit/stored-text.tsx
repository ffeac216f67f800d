import { cx } from "./class-names";
import { LongText } from "./long-text";

/** A stored text as it is, to look at. `tall` where it is the main thing. */
export function StoredText({ tall, children }: { tall?: boolean; children: string }) {
  return (
    <pre
      className={cx(
        "small scroll rounded-card border border-border p-3 font-[inherit] whitespace-pre-wrap wrap-anywhere",
        tall ? "max-h-[50vh]" : "max-h-60",
      )}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
      tabIndex={0}
    >
      <LongText>{children}</LongText>
    </pre>
  );
}
