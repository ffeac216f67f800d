import { openWorkspaceRecord, openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { onDemand } from "@renderer/kit/on-demand";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Waiting } from "@renderer/kit/waiting";
import type { RecordLocation } from "@renderer/navigation/navigation-target";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { advisorWorkRows, isOpenWork } from "@shared/travel/trip-presentation";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { journeyEnabled } from "../journey/journey-enabled";
import { useTripJourney } from "../journey/use-trip-journey";
import { useTripOperations } from "../use-operations";
import { TripArrangements } from "./arrangements/trip-arrangements";
import { AdvisorWorkList } from "./bookings/advisor-work-list";
import { EmptyPlan } from "./empty-plan";
import { PlanDialog } from "./plan-dialog";
import { IDLE, movedOn, type OpenDialog, opened } from "./plan-flow";
import { PlanHead, WorkHead } from "./plan-head";
import { PlanHistory } from "./plan-history";
import { PendingWork, PlanNotices } from "./plan-notices";
import { PlanOrigin } from "./plan-origin";
import { PlanToolbar } from "./plan-toolbar";
import { type PlanMode, planView } from "./plan-view";
import { TripProposalDialog } from "./trip-proposal-dialog";
import { usePlanVisit } from "./use-plan-visit";
import { useViewedPlan } from "./use-viewed-plan";
import { WorkingDraft } from "./working-draft";

const TripJourney = onDemand(async () => (await import("../journey/trip-journey")).TripJourney);

interface TripOperationsProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  reference: ZolReference;
  mode?: PlanMode;
  /** Only this booking. */
  bookingId?: string;
  /** Heads the trip in a list of trips. */
  workTitle?: string;
  /** The page around it already offers to resume the requests about this trip. */
  recovered?: boolean;
  /** Called with the trip's record id, and -1 while its work isn't known. */
  onWorkCount?(tripId: string, count: number): void;
}

/** Where an advisor works on the plan of one trip, and on its bookings. */
export function TripOperations({
  workspaceId,
  model,
  reference,
  mode = "work",
  bookingId,
  workTitle,
  recovered = false,
  onWorkCount,
}: TripOperationsProps) {
  const { t } = useTranslation();
  const section = useRef<HTMLElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  // What the user pressed often goes with the change it led to.
  useKeptFocus(section, () => heading.current);
  const { value: state, error, refresh } = useTripOperations(workspaceId, reference);
  const { memory, remember, location } = usePlanVisit(reference, bookingId);
  const [flow, setFlow] = useState(IDLE);
  const [proposed, setProposed] = useState<TripOperationState | null>(null);

  const isItinerary = mode === "itinerary";
  const focusedId = bookingId ?? (isItinerary ? undefined : location.bookingId);
  const view = planView(state, { mode, bookingId, chosenVersion: memory.version });
  const { draft, isHistorical } = view;
  const disabled = error !== null;
  const canDraft = isItinerary && !isHistorical && !focusedId && !disabled && state !== null;
  const isWork = mode === "work";
  const workCount = isWork && state && !disabled ? advisorWorkRows(state).filter(isOpenWork).length : -1;
  useReportedCount(isWork ? onWorkCount : undefined, reference.recordId, workCount);
  const journey = useTripJourney(
    workspaceId,
    reference,
    journeyEnabled && isItinerary ? state?.observed.tripRevision : undefined,
  );
  useViewedPlan(reference, state ? view.viewed : undefined, isHistorical);

  const name = model.label ?? "";
  const openTrip = (tab: string, place?: RecordLocation) =>
    void openWorkspaceRecord(workspaceId, name, reference, tab, place);
  const openBooking = (itemId: string) => openTrip("bookings", { bookingId: itemId });
  function openRecord(record: ZolReference) {
    const booking = view.shown.find((item) => zolIdentity(item.reference) === zolIdentity(record));
    if (booking) openBooking(booking.id);
    else void openWorkspaceRecord(workspaceId, name, record);
  }
  const open = (dialog: Omit<OpenDialog, "initial">) =>
    state && setFlow((current) => opened(current, { ...dialog, initial: state }));

  if (mode === "work" && workTitle && workCount === 0) return null;
  const isEmpty = state && !disabled && !isHistorical && !focusedId && !draft && view.shown.length === 0;

  return (
    <section
      ref={section}
      className={cx("grid grid-cols-[minmax(0,1fr)]", workTitle ? "gap-1" : "gap-6")}
      data-navigation-ready={state !== null || error !== null}
    >
      {workTitle && <WorkHead title={workTitle} onOpen={() => openTrip("itinerary")} />}
      {mode !== "work" && (
        <PlanHead mode={mode} focused={focusedId !== undefined} titleRef={heading}>
          {state && !disabled && focusedId && (
            <Button onClick={() => openTrip("bookings")}>{t("bookingOverview.all")}</Button>
          )}
          {isItinerary && !focusedId && state && !disabled && (
            <PlanToolbar
              workspaceId={workspaceId}
              state={state}
              view={view}
              canDraft={canDraft}
              onVersion={(version) => {
                setFlow(movedOn);
                remember({ version });
              }}
              onStarted={() => {
                setFlow(movedOn);
                void refresh();
              }}
              onAddItem={() => open({ action: "add-item", order: draft })}
              onProposal={() => setProposed(state)}
            />
          )}
        </PlanHead>
      )}
      <PlanNotices {...flow} />
      {isItinerary && !isHistorical && draft && (
        <WorkingDraft
          draft={draft}
          current={view.current}
          disabled={disabled}
          onReview={() => open({ action: "approve", order: draft })}
          onDiscard={() => open({ action: "cancel", order: draft })}
        />
      )}
      <ReadErrorMessage error={error} value={state} />
      {!state && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {isItinerary && state && (
        <PlanOrigin workspaceId={workspaceId} model={model} state={state} view={view} canDraft={canDraft} />
      )}
      {mode !== "work" && isEmpty && <EmptyPlan current={view.current} />}
      {isItinerary && !isHistorical && !focusedId && view.hasPendingWork && (
        <PendingWork onOpen={() => void openWorkspaceSection(workspaceId, name, "work")} />
      )}
      {state && !isEmpty && (mode !== "work" || focusedId) && (
        <TripArrangements
          workspaceId={workspaceId}
          workspaceName={name}
          mode={isItinerary ? "itinerary" : "bookings"}
          items={view.shown}
          planned={view.planned}
          data={state}
          historical={isHistorical}
          disabled={disabled}
          currentBookingId={focusedId}
          canDraft={canDraft}
          onExplore={journeyEnabled ? journey.explore : undefined}
          journeyItemIds={journey.itemIds}
          onRecord={openRecord}
          onWork={openBooking}
          onAction={(action, order, task) => open({ action, order, task })}
          onPlanChange={(action, itemId) => open({ action, itemId, order: draft })}
          onAddItem={canDraft ? (date) => open({ action: "add-item", order: draft, date }) : undefined}
          onEditDraft={(order, change) =>
            open({ action: change.operation === "add" ? "add-item" : "propose", order, change })
          }
          onDiscardDraft={(order, change) => open({ action: "discard-change", order, change })}
        />
      )}
      {state && mode === "work" && !focusedId && <AdvisorWorkList data={state} onOpen={openBooking} />}
      {isItinerary && state && view.orders.length > 0 && (
        <PlanHistory
          workspaceId={workspaceId}
          workspaceName={name}
          state={state}
          view={view}
          bookingId={bookingId}
          startsOpen={location.orderId !== undefined}
          gantt={memory.gantt ?? false}
          onGantt={(gantt) => remember({ gantt })}
          canDraft={canDraft}
          disabled={disabled}
          onWork={openBooking}
          onRecord={openRecord}
          onDraftAction={(action, order, change) => open({ action, order, change })}
        />
      )}
      {journeyEnabled && isItinerary && state && (
        <TripJourney workspaceId={workspaceId} state={state} items={view.shown} journey={journey} />
      )}
      {isItinerary && <p className="small quiet">{t("tripOps.manualBoundary")}</p>}
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference} />}
      {proposed && (
        <TripProposalDialog
          workspaceId={workspaceId}
          name={name}
          initial={proposed}
          close={() => setProposed(null)}
          returnFocusRef={heading}
        />
      )}
      {flow.dialog && (
        <PlanDialog
          workspaceId={workspaceId}
          model={model}
          dialog={flow.dialog}
          onFlow={setFlow}
          onApproved={(version) => remember({ version })}
          returnFocusRef={heading}
        />
      )}
    </section>
  );
}

function useReportedCount(report: TripOperationsProps["onWorkCount"], tripId: string, count: number): void {
  const tell = useEffectEvent(() => report?.(tripId, count));
  useEffect(() => tell(), [tripId, count]);
}
