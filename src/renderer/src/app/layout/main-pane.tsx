import { Button } from "@renderer/kit/button";
import { NotBuilt } from "@renderer/kit/not-built";
import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { useGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import { memo, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import { FaultGuard } from "./fault-guard";
import { isView, VIEWS } from "./views";

const ALL_VIEWS = Object.keys(VIEWS).filter(isView);

export function MainPane() {
  const currentView = useAppStore((state) => state.currentView);
  const workflowOpen = useGlobalWorkflowOpen();
  return (
    <main className="main-pane">
      {workflowOpen && <WorkflowPlaceholder />}
      {ALL_VIEWS.map((view) => (
        <ViewSlot key={view} view={view} current={view === currentView} covered={workflowOpen} />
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
  const [alive, setAlive] = useState(kept === "always");
  if (kept && current && !alive) setAlive(true);
  if (!current && !alive) return null;
  return (
    <div className="view" data-view={view} hidden={!current || covered}>
      <ViewContent view={view} />
    </div>
  );
});

/** Apart from its slot, so that showing or hiding a view doesn't redraw it. */
const ViewContent = memo(function ViewContent({ view }: { view: AppView }) {
  const { t } = useTranslation();
  const { label, Component, Placeholder } = VIEWS[view];
  const Shown = Component ?? Placeholder;
  return (
    <FaultGuard>
      <Suspense>{Shown ? <Shown /> : <NotBuilt name={t(label)} />}</Suspense>
    </FaultGuard>
  );
});

function WorkflowPlaceholder() {
  const { t } = useTranslation();
  const setWorkflowPanelOpen = useAppStore((state) => state.setWorkflowPanelOpen);
  const close = <Button onClick={() => setWorkflowPanelOpen(false)}>{t("common.close")}</Button>;
  return <NotBuilt name={t("calm.workflows")} action={close} />;
}
