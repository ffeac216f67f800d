import { localToday } from "@morlex/planning";
import { openConnectionSettings } from "@renderer/content/guarded-navigation";
import { useSignInAgain } from "@renderer/hosted/sign-in-again";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Notice } from "@renderer/kit/notice";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { Toolbar } from "@renderer/kit/toolbar";
import { useReturnedFocus } from "@renderer/kit/use-returned-focus";
import { ViewTabs } from "@renderer/kit/view-tabs";
import { Waiting } from "@renderer/kit/waiting";
import { askDiscard } from "@renderer/records/ask-discard";
import { bringIntoSight } from "@renderer/util/bring-into-sight";
import { useEffect, useEffectEvent, useRef } from "react";
import { useTranslation } from "react-i18next";
import { errorLabel } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";
import { OvertakenWeek } from "./overtaken-week";
import { PastWeeks } from "./past-weeks";
import { SourcesBar } from "./sources-bar";
import { UpcomingWeeks } from "./upcoming-weeks";
import { type GroceryTarget, useGroceryNavigation } from "./use-grocery-navigation";
import { useGroceryPlan } from "./use-grocery-plan";
import { WeekEditor } from "./week-editor";
import { type GroceryView, groceryView, isGroceryPlanBusy, weekRange } from "./week-view";

interface GroceryWorkspaceProps {
  /** Of the workspace. */
  id: string;
  /** Told whether the draft holds unsaved edits. */
  onDirty(dirty: boolean): void;
}

/** The grocery plan of one workspace. */
export function GroceryWorkspace({ id, onDirty }: GroceryWorkspaceProps) {
  const { t } = useTranslation();
  const { plan, state } = useGroceryPlan(id, onDirty);
  const view = groceryView(state);
  const busy = isGroceryPlanBusy(state);
  const tabs = [
    { value: "past", label: t("groceries.past") },
    { value: "current", label: t("groceries.thisWeek") },
    { value: "future", label: t("groceries.upcoming") },
  ] as const;
  const home = useRef<HTMLDivElement>(null);
  useReturnedFocus(busy, home);

  const target = useGroceryNavigation((navigation) => navigation.target);
  // Where unsaved edits keep the week that was asked for from opening, the user has to see which one stands there.
  const showHead = useEffectEvent(({ workspaceId, week }: GroceryTarget) => {
    if (workspaceId !== id || week !== state.selected) home.current?.closest(".scroll")?.scrollTo({ top: 0 });
  });
  useEffect(() => {
    if (target) showHead(target);
  }, [target]);

  const { connection } = useHostedConnection(id);
  const { signIn, dialog } = useSignInAgain(
    connection,
    () => void openConnectionSettings(id, connection?.workspaceName ?? id),
  );
  const isSignedOut = connection?.availability === "sign-in-again";
  // What was refused before is there again once the user has signed in.
  useEffect(() => {
    if (!isSignedOut && plan.store.getState().error === "access-denied") void plan.load();
  }, [plan, isSignedOut]);
  const needsSignIn = isSignedOut && state.error === "access-denied";
  return (
    <div ref={home}>
      {/* A tab pressed again may lead to another week. */}
      <div onClickCapture={ignoreSecondClick}>
        <ViewTabs label={t("groceries.views")} value={state.tab} tabs={tabs} onChange={plan.showTab}>
          <Toolbar className="ml-auto h-10 flex-nowrap">
            {busy && <Waiting>{t("groceries.working")}</Waiting>}
            <Button
              variant="bare"
              size="short"
              className="-mr-3"
              disabled={busy || view?.isDirty}
              onClick={plan.load}
            >
              {t("groceries.reload")}
            </Button>
          </Toolbar>
        </ViewTabs>
      </div>
      {state.error && (
        <div ref={bringIntoSight} className="mb-4 scroll-my-4">
          <Notice
            variant="bad"
            action={needsSignIn && <LinkButton onClick={signIn}>{t("hosted.signInAgain")}</LinkButton>}
          >
            {needsSignIn ? t("workspaceContent.errors.signInAgain") : errorLabel(state.error, t)}
          </Notice>
        </div>
      )}
      {dialog}
      {view && <PlanContent plan={plan} view={view} tab={state.tab} selected={state.selected} />}
      {!view && !needsSignIn && (
        // The first answer is usually there before anybody sees it.
        <EmptyState
          className="[animation:fade_var(--calm)_500ms_backwards]"
          title={t("groceries.connectTitle")}
          action={
            <Button variant="primary" disabled={busy} onClick={plan.connect}>
              {t("groceries.connect")}
            </Button>
          }
        >
          {t("groceries.connectHelp")}
        </EmptyState>
      )}
    </div>
  );
}

interface PlanContentProps {
  plan: GroceryPlan;
  view: GroceryView;
  tab: string;
  /** The Sunday of the selected week, which may have no outline. */
  selected: string;
}

function PlanContent({ plan, view, tab, selected }: PlanContentProps) {
  const { t } = useTranslation();
  const { week, canEdit } = view;
  return (
    <>
      <SourcesBar plan={plan} view={view} />
      {view.state.weeks.length === 0 && (
        <EmptyState
          title={t("groceries.startTitle")}
          action={
            <Button
              variant="primary"
              disabled={!canEdit}
              onClick={() => plan.command({ type: "initialize", start: localToday() })}
            >
              {t("groceries.createYear")}
            </Button>
          }
        >
          {t("groceries.startHelp")}
        </EmptyState>
      )}
      {/* It has its room, so that the first edit moves nothing. The keyboard goes on from here after saving. */}
      <div tabIndex={-1} className="my-3 min-h-9 outline-none">
        {view.isDirty && (
          <Notice
            slim
            variant="warn"
            action={
              <Toolbar>
                <Button size="short" disabled={view.isBusy} onClick={() => askDiscard(plan.discard)}>
                  {t("groceries.discard")}
                </Button>
                <Button size="short" disabled={!canEdit} onClick={plan.save}>
                  {t("groceries.save")}
                </Button>
              </Toolbar>
            }
          >
            {t("groceries.unsaved")}
          </Notice>
        )}
      </div>
      {tab === "past" && <PastWeeks plan={plan} view={view} />}
      {tab === "current" && week && view.overtakenBy && (
        <OvertakenWeek saved={view.overtakenBy} edited={week.draft} />
      )}
      {tab === "current" && week && <WeekEditor week={week} plan={plan} view={view} />}
      {tab === "current" && !week && view.state.weeks.length > 0 && (
        <EmptyState title={weekRange(selected)}>{t("family.noPlan")}</EmptyState>
      )}
      {tab === "future" && <UpcomingWeeks plan={plan} view={view} />}
    </>
  );
}
