import type { Evidence } from "./section-replies";

/** What a suggestion rests on, word for word. */
export function Excerpts({ evidence }: { evidence: Evidence }) {
  return evidence.map(({ excerpt }, index) => (
    <blockquote
      key={index}
      className="mb-2 border-l-2 border-border pl-3 whitespace-pre-wrap text-secondary wrap-anywhere"
    >
      {excerpt}
    </blockquote>
  ));
}
