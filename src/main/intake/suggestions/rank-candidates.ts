import type { IntakeDestination } from "@shared/intake/file-intake";

const MAX_CANDIDATES = 60;
const MAX_WORD_SCORE = 12;
const WORD = /[\p{L}\p{N}]{3,}/gu;

const identityOf = (candidate: IntakeDestination): string =>
  candidate.kind === "shared" ? JSON.stringify(candidate.reference) : `${candidate.kind}:${candidate.pageId}`;

/** The destinations whose titles share the most with the document, best first; equal ones stay in order. */
export function rankCandidates(candidates: IntakeDestination[], document: string): IntakeDestination[] {
  const excerpt = document.toLowerCase();
  const score = ({ title }: IntakeDestination) =>
    [...new Set(title.toLowerCase().match(WORD))]
      .filter((word) => excerpt.includes(word))
      .reduce((sum, word) => sum + Math.min(word.length, MAX_WORD_SCORE), 0);

  const distinct = new Map<string, IntakeDestination>();
  for (const candidate of candidates) {
    const identity = identityOf(candidate);
    if (!distinct.has(identity)) distinct.set(identity, candidate);
  }
  return Array.from(distinct.values(), (candidate) => ({ candidate, score: score(candidate) }))
    .toSorted((left, right) => right.score - left.score)
    .slice(0, MAX_CANDIDATES)
    .map(({ candidate }) => candidate);
}
