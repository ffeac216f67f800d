import type { NavigationCandidate } from "@shared/assistant/copilot-navigation";
import { type NavigationJudgment, NO_DESTINATION } from "./navigation-judge";

/** From here on the text counts as asking for navigation. */
const MIN_NAVIGATION = 0.8;
/** A destination this likely, and so far ahead of every other answer, needs no question. */
const MIN_SURE = 0.85;
const MIN_LEAD = 0.2;
/** What else is worth offering. */
const MIN_OFFERED = 0.15;

type Weighed =
  | { kind: "ready"; candidate: NavigationCandidate }
  /** The likeliest first. */
  | { kind: "clarify"; candidates: NavigationCandidate[] }
  | { kind: "chat" | "unavailable" };

/** What follows from the service's answer about the given candidates. */
export function weighJudgment(
  {
    destination,
    probabilities,
    navigation,
  }: Pick<NavigationJudgment, "destination" | "probabilities" | "navigation">,
  candidates: readonly NavigationCandidate[],
): Weighed {
  if (destination === NO_DESTINATION || !(navigation >= MIN_NAVIGATION && navigation <= 1))
    return { kind: "chat" };
  const chosen = candidates.find(({ id }) => id === destination);
  if (!chosen) return { kind: "unavailable" };

  const likely = new Map(Object.entries(probabilities).filter(([, value]) => Number.isFinite(value)));
  const probabilityOf = ({ id }: NavigationCandidate) => likely.get(id) ?? 0;
  const probability = probabilityOf(chosen);
  const runnerUp = Math.max(0, ...[...likely].flatMap(([id, value]) => (id === chosen.id ? [] : value)));
  if (probability >= MIN_SURE && probability <= 1 && probability - runnerUp >= MIN_LEAD)
    return { kind: "ready", candidate: chosen };

  const others = candidates
    .filter((candidate) => candidate !== chosen && probabilityOf(candidate) >= MIN_OFFERED)
    .sort((one, other) => probabilityOf(other) - probabilityOf(one));
  return { kind: "clarify", candidates: [chosen, ...others] };
}
