/*
 * Shows a trip's people in place when the workspace's model offers a query for them, and otherwise
 * a card that leads to the people tab. The record and the way to open tabs both come from the
 * shared trip object.
 */
import { Widget } from "@renderer/kit/widgets";
import { TripPeople } from "@renderer/people/trip-people";
import { WidgetCard } from "@renderer/records/widget-card";
import { workspaceExperience } from "@shared/records/workspace-experience";
import { useTranslation } from "react-i18next";
import type { TripWidgetProps } from "./trip-page";

/** Who travels, and who helps on the way. */
export function PeopleWidget({ trip, span }: TripWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, model, record, openTab } = trip;
  const experience = workspaceExperience(model);
  const query = experience.kind === "travel" && experience.tripPeople;
  // `query` is the query itself, not a flag. While the record is null the card below stands in,
  // even in a travel workspace.
  if (record && query)
    return (
      <Widget card span={span}>
        <TripPeople workspaceId={snapshot.workspaceId} model={model} record={record} query={query} compact />
      </Widget>
    );
  return (
    <WidgetCard span={span} title={t("tripPage.people")} onOpen={() => openTab("people")}>
      <p className="soft">{t("tripPage.openPeople")}</p>
    </WidgetCard>
  );
}
