/*
 * Decides whether a council can be held and whether a round of it yielded anything to go on. The
 * first depends on settings and detected agents, the second on the results alone.
 */
import { t } from "@shared/i18n/translate";
import { COUNCIL_AGENT_IDS, type CouncilAgentId, type CouncilConfig } from "./council-config";
import type { ConsultantResult, DetectedAgent } from "./types";

const MIN_COUNCIL_MEMBERS = 2;

type ActiveMembers =
  { canRun: true; active: CouncilAgentId[] } | { canRun: false; active: CouncilAgentId[]; reason: string };

/** The members that are both wanted and installed, and whether they make a council. */
export function resolveActiveMembers(
  config: CouncilConfig,
  detected: readonly DetectedAgent[],
): ActiveMembers {
  // Filtering the constant list gives its order and no duplicates, however `detected` is sorted.
  const active = COUNCIL_AGENT_IDS.filter(
    (id) => config.members[id] && detected.some((agent) => agent.id === id && agent.found),
  );
  // Tested before the count, so a disabled council reports that reason even when members are
  // missing too.
  if (!config.enabled) return { canRun: false, active, reason: t("errors.council.planningDisabled") };
  if (active.length < MIN_COUNCIL_MEMBERS) {
    return {
      canRun: false,
      active,
      reason: t("errors.council.notEnoughMembers", { min: MIN_COUNCIL_MEMBERS }),
    };
  }
  return { canRun: true, active };
}

export const hasContributed = (result: ConsultantResult) => result.status === "contributed";

/**
 * One contribution is enough; an empty list gives false.
 */
export const hasQuorum = (results: readonly ConsultantResult[]) => results.some(hasContributed);
