// Engines store the wrapped prompt, so changing either line breaks the previews of existing sessions.
const PLANNING_PREAMBLE_OPENING = "You are in read-only planning mode.";
const PLANNING_PREAMBLE_SENTINEL = "User request:";

export function buildPlanningPrompt(text: string): string {
  return [
    PLANNING_PREAMBLE_OPENING,
    "",
    "Use available read/search/list tools to inspect the workspace and build context, but do not edit files, create files, delete files, run shell commands, install packages, commit, or push.",
    "",
    "Return a step-by-step plan before any implementation. Include:",
    "- Relevant context you found",
    "- Files or areas likely involved",
    "- Proposed changes",
    "- Risks or assumptions",
    "- Verification steps",
    "",
    PLANNING_PREAMBLE_SENTINEL,
    text,
  ].join("\n");
}

/** The user's own words of a planning prompt; any other text comes back unchanged. */
export function stripInjectedPreamble(text: string): string {
  if (!text.startsWith(PLANNING_PREAMBLE_OPENING)) return text;
  const sentinel = text.indexOf(PLANNING_PREAMBLE_SENTINEL);
  if (sentinel === -1) return text;
  return text.slice(sentinel + PLANNING_PREAMBLE_SENTINEL.length).trim() || text;
}
