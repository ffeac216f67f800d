/*
 * Draws one row for something the working draft adds, filled wholly from the draft's change
 * because no planned item stands behind it yet. The change's id and details are used wherever a
 * planned item's would be: for the leg, the planning details and the date warning. The view passes
 * through to the controls, which edit the change or take it out.
 */
import { legOf } from "@shared/travel/item-leg";
import { useTranslation } from "react-i18next";
import { TripPlanningDetails } from "../bookings/trip-planning-details";
import { ArrangementRow } from "./arrangement-row";
import { DraftBadge, DraftControls } from "./draft-controls";
import type { DraftChange } from "./itinerary-days";
import type { TripArrangementsProps } from "./trip-arrangements-props";
import { TripDateWarning } from "./trip-date-warning";

interface DraftAdditionProps {
  draft: DraftChange;
  view: TripArrangementsProps;
}

/** What the working draft would add to the plan. */
export function DraftAddition({ draft, view }: DraftAdditionProps) {
  const { t } = useTranslation();
  const { id, title, after, details } = draft.change;
  const { data, workspaceId, workspaceName } = view;
  // The change's `details` go in as `planning`, the name under which a planned item carries them.
  // Without data there is no leg, and its line is left out.
  const leg = data && legOf(data, { id, planning: details });
  return (
    <ArrangementRow
      time={after?.time}
      timeLabel={t("tripOps.serviceTime")}
      kind={details?.kind}
      title={<strong className="wrap-anywhere">{title}</strong>}
      badge={<DraftBadge draft={draft} />}
      actions={<DraftControls draft={draft} name={title} view={view} />}
    >
      {leg && <p className="quiet">{leg.label}</p>}
      <TripPlanningDetails details={details} workspaceId={workspaceId} name={workspaceName} />
      <TripDateWarning date={after?.date} departure={details?.endDate} dates={data?.tripDates} />
    </ArrangementRow>
  );
}
