/** A stored text as it is, to look at. */
export function StoredText({ children }: { children: string }) {
  return (
    <pre
      className="small scroll max-h-60 rounded-card border border-border p-3 font-[inherit] whitespace-pre-wrap wrap-anywhere"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
      tabIndex={0}
    >
      {children}
    </pre>
  );
}
