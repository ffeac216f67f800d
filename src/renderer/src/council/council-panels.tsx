/*
 * Shows the store's council run in a box whose code is loaded on demand.
 */
import { onDemand } from "@renderer/kit/on-demand";
import { useAppStore } from "@renderer/store/app-store";

const CouncilBox = onDemand(async () => (await import("./council-box")).CouncilBox, "line");

/** Nothing until the user convenes a council. */
export function CouncilPanels() {
  const run = useAppStore((state) => state.councilRun);
  // The key gives another workspace's run a fresh box, with its own fold and feedback.
  return run && <CouncilBox key={run.workspaceId} run={run} />;
}
