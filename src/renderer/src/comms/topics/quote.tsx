/** Words as they were said or written, and where they stand. */
export function Quote({ source, children }: { source?: string; children: string }) {
  return (
    <blockquote className="my-2 border-border border-l-2 pl-3 whitespace-pre-wrap text-secondary wrap-anywhere">
      {children}
      {source && <footer className="small quiet">{source}</footer>}
    </blockquote>
  );
}
