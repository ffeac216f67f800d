import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { FamilyTripList } from "@shared/records/family-trip-replies";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { LostPlans } from "./lost-plans";
import { forgetNewTrip, isBegun, useNewTrip } from "./new-trip";
import { NewTripForm } from "./new-trip-form";
import { groupTrips } from "./trip-groups";
import { journeyLine, planStateLabel } from "./trip-labels";
import { TripNotices } from "./trip-notices";
import { newRequest } from "./trip-requests";
import { useTripChanges } from "./use-trip-changes";

interface FamilyTripCollectionProps {
  workspaceId: string;
  name: string;
  writable: boolean;
}

/** The trips of a household, and the way to a new one. */
export function FamilyTripCollection({ workspaceId, name, writable }: FamilyTripCollectionProps) {
  const { t } = useTranslation();
  const trips = useZolRead(workspaceId, "family-trips", () => oruDesktop.zol.familyTravelTrips(workspaceId));
  const changes = useTripChanges(workspaceId, trips.refresh);
  const form = useNewTrip(workspaceId);
  const { document, open } = form.trip;
  const { value: list } = trips;

  async function create() {
    const request = newRequest();
    form.change({ requestId: request.requestId });
    const receipt = await changes.run({
      ...request,
      type: "travel.trip.create",
      expectedRevision: 0,
      document,
    });
    if (receipt) void openWorkspaceRecord(workspaceId, name, receipt.reference);
  }

  return (
    <>
      <Head of="page" title={t("workspaceHub.trips")}>
        {writable && (
          <Button
            icon={Plus}
            variant={open ? undefined : "primary"}
            aria-expanded={open}
            disabled={changes.pending !== null}
            onClickCapture={ignoreSecondClick}
            onClick={() => form.change({ open: !open })}
          >
            {t("familyTravel.planTrip")}
          </Button>
        )}
      </Head>
      <div className="mb-6 grid gap-3 empty:hidden">
        <ReadErrorMessage {...trips} />
        <TripNotices workspaceId={workspaceId} changes={changes} />
        {list && (
          <LostPlans
            key={workspaceId}
            workspaceId={workspaceId}
            trips={list.rows.map(({ reference }) => reference)}
            isCurrent={!trips.loading && trips.error === null}
            onContinue={
              writable && !isBegun(document) && changes.pending === null
                ? (plan) => form.change({ open: true, document: plan })
                : undefined
            }
          />
        )}
      </div>
      {writable && open && (
        <NewTripForm
          trip={document}
          draftFailed={form.draftFailed}
          busy={changes.busy}
          locked={changes.pending !== null}
          onChange={(document) => form.change({ document })}
          onCreate={create}
          onDiscard={() => forgetNewTrip(workspaceId)}
        />
      )}
      {!list && trips.loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {list && (
        <TripGroups trips={list.rows} onOpen={(trip) => openWorkspaceRecord(workspaceId, name, trip)} />
      )}
      <p className="small quiet mt-8">{t("familyTravel.coverage")}</p>
    </>
  );
}

interface TripGroupsProps {
  trips: FamilyTripList["rows"];
  onOpen(reference: ZolReference): void;
}

function TripGroups({ trips, onOpen }: TripGroupsProps) {
  const { t } = useTranslation();
  const today = new Date().toISOString().slice(0, 10);
  return (
    <div className="parts">
      {groupTrips(trips, today).map((group) => (
        <section key={group.label}>
          <Head title={t(group.label)} />
          {group.trips.length === 0 && <p className="quiet">{t("familyTravel.noCapturedTrips")}</p>}
          <Items>
            {group.trips.map((trip) => (
              <Item
                key={zolIdentity(trip.reference)}
                title={trip.title}
                actions={<Badge>{planStateLabel(trip, t)}</Badge>}
                onOpen={() => onOpen(trip.reference)}
              >
                <span className="small quiet">{journeyLine(trip, t)}</span>
              </Item>
            ))}
          </Items>
        </section>
      ))}
    </div>
  );
}
