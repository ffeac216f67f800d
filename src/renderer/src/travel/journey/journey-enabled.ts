/**
 * Journeys are a preview for those who work on the application: built into the page with `VITE_JOURNEY_ATLAS=true`, and
 * served by a host that runs with `ORU_JOURNEY_ATLAS_ENABLED=true`.
 */
export const journeyEnabled = import.meta.env.VITE_JOURNEY_ATLAS === "true";
