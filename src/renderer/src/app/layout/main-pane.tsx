/*
 * Draws the content of the main column: one slot for each view in `VIEWS`, and above them the
 * workflow navigator while that is open. Each slot decides from `shownView` and the view's `kept`
 * rule whether its view is absent, shown, or mounted but hidden. An open navigator hides even the
 * current view without unmounting it, so what the user did there is still in place afterwards.
 */
import { FaultGuard } from "@renderer/kit/fault-guard";
import { onDemand, useOnceLoaded } from "@renderer/kit/on-demand";
import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { useGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import { memo, useEffect, useState } from "react";
import { codeOf, isView, VIEWS } from "./views";
import styles from "./window-layout.module.css";

const ALL_VIEWS = Object.keys(VIEWS).filter(isView);

const WorkflowNavigator = onDemand(
  async () => (await import("@renderer/workflows/workflow-navigator")).WorkflowNavigator,
);

export function MainPane({ shownView }: { shownView: AppView }) {
  const wanted = useGlobalWorkflowOpen();
  const workflowOpen = useOnceLoaded(wanted, wanted ? WorkflowNavigator : undefined);
  const { setWorkflowPanelOpen } = useAppStore.getState();
  return (
    <main className={styles.mainPane}>
      {workflowOpen && <WorkflowNavigator embedded onClose={() => setWorkflowPanelOpen(false)} />}
      {ALL_VIEWS.map((view) => (
        <ViewSlot key={view} view={view} current={view === shownView} covered={workflowOpen} />
      ))}
    </main>
  );
}

const ViewSlot = memo(function ViewSlot({
  view,
  current,
  covered,
}: {
  view: AppView;
  current: boolean;
  covered: boolean;
}) {
  const { kept } = VIEWS[view];
  const early = kept === "once-loaded" ? codeOf(view) : undefined;
  const [alive, setAlive] = useState(false);
  useEffect(() => {
    // Covers code that had arrived before this effect ran; the subscription covers a later
    // arrival.
    if (early?.isLoaded()) setAlive(true);
    return early?.subscribe(() => setAlive(true));
  }, [early]);
  // Set during rendering, so React starts over with the new state before it draws the children,
  // and `!alive` ends the repetition. Groceries, once visited, thus stay mounted when the user
  // moves on to the timeline, while the timeline is removed when left.
  if (kept && current && !alive) setAlive(true);
  if (!current && !alive) return null;
  return (
    <div className={styles.view} data-view={view} hidden={!current || covered}>
      <ViewContent view={view} />
    </div>
  );
});

/** Apart from its slot, so that showing or hiding a view doesn't redraw it. */
const ViewContent = memo(function ViewContent({ view }: { view: AppView }) {
  const { Component } = VIEWS[view];
  return (
    <FaultGuard>
      <Component />
    </FaultGuard>
  );
});
