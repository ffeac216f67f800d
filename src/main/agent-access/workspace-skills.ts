import type { ZolModel } from "@shared/records/zol-model";

// A change to one of the procedures is a new version.

/** Procedures that the application brings along; each lies in a folder of its id. */
const WORKSPACE_SKILLS = [
  {
    id: "travel-client-brief",
    version: "1.0.0",
    travelOnly: true,
    description:
      "Prepare a client briefing from saved profiles, preferences and related trips. Use for a client overview or meeting preparation; skip for a simple count or lookup.",
  },
  {
    id: "travel-itinerary-review",
    version: "1.0.0",
    travelOnly: true,
    description:
      "Review a trip itinerary for gaps, overlaps, transfer logistics and draft versus confirmed status. Use for itinerary reviews and planning checks.",
  },
  {
    id: "workspace-explanation",
    version: "1.0.0",
    travelOnly: false,
    description:
      "Explain this workspace, its blueprint, records, pages, files and review flows. Use for onboarding and questions about how the system works.",
  },
];

function isTravelWorkspace({ blueprint, travelOperations }: ZolModel): boolean {
  if (!blueprint) return travelOperations === 1;
  return blueprint.status === "ready" && blueprint.effective.experience.kind === "travel";
}

export const skillsForModel = (model?: ZolModel) =>
  WORKSPACE_SKILLS.filter(({ travelOnly }) => !travelOnly || (model && isTravelWorkspace(model)));
