/*
 * Renders a choice between active, previous and all trips; the caller holds the chosen group and
 * hears of changes.
 */
import { Segments } from "@renderer/kit/segments";
import type { TripGroup } from "@shared/records/workspace-experience";
import type { ZolEntity } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";

interface TripGroupsProps {
  trip: ZolEntity;
  value: TripGroup;
  onChange(group: TripGroup): void;
  className?: string;
}

/** Which trips a list shows; nothing where the model has no statuses to tell them apart by. */
export function TripGroups({ trip, ...choice }: TripGroupsProps) {
  const { t } = useTranslation();
  // A missing status field, one without options and an empty list of options all end here. The
  // list then has no switch, so the caller's value stays as it is.
  if (!trip.fields.status?.options?.length) return null;
  return (
    <Segments<TripGroup>
      {...choice}
      label={t("workspaceHub.tripFilter")}
      options={[
        { value: "active", label: t("workspaceHub.activeTrips") },
        { value: "previous", label: t("workspaceHub.previousTrips") },
        { value: "all", label: t("workspaceHub.allTrips") },
      ]}
    />
  );
}
