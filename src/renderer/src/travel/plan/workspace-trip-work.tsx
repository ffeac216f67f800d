import { Head } from "@renderer/kit/head";
import { Waiting } from "@renderer/kit/waiting";
import { valueText } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { zolIdentity } from "@shared/content/workspace-references";
import { isClosedTrip, readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TripOperations } from "./trip-operations";

interface WorkspaceTripWorkProps {
  workspaceId: string;
  model: ZolModel;
  /** The view around it has the heading. */
  embedded?: boolean;
}

const PAGE_SIZE = 20;

/** What is left to do for the trips of a workspace. Those with nothing to do don't show. */
export function WorkspaceTripWork({ workspaceId, model, embedded = false }: WorkspaceTripWorkProps) {
  const { t, i18n } = useTranslation();
  const [counts, setCounts] = useState<ReadonlyMap<string, number>>(new Map());
  const query = { queryId: "trip:all", modelDigest: model.modelDigest };
  const { value, error, pages } = useQueryPages(workspaceId, query, PAGE_SIZE);
  const rows = value?.rows ?? [];
  const status = model.entities.find(({ key }) => key === "trip")?.fields.status;
  /** For a trip that is off or over, something else is left to do than for one that is to come. */
  const titleOf = (trip: ZolRecord) =>
    [readableTripTitle(trip, i18n.resolvedLanguage), isClosedTrip(trip) && valueText(trip, "status", status)]
      .filter(Boolean)
      .join(" · ");
  const count = (tripId: string, work: number) =>
    setCounts((current) => (current.get(tripId) === work ? current : new Map(current).set(tripId, work)));

  return (
    <div className="parts">
      {!embedded && <Head of="page" title={t("workspaceHub.work")} line={t("tripOps.workspaceWorkHint")} />}
      <ReadErrorMessage error={error} value={value} />
      {!value && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value?.total === 0 && <p className="quiet">{t("advisorWork.noTrips")}</p>}
      {rows.map((trip) => (
        <TripOperations
          key={zolIdentity(trip.reference)}
          workspaceId={workspaceId}
          model={model}
          reference={trip.reference}
          workTitle={titleOf(trip)}
          onWorkCount={count}
        />
      ))}
      {rows.length > 0 && rows.every(({ reference }) => counts.get(reference.recordId) === 0) && (
        <p className="quiet">{t("advisorWork.clear")}</p>
      )}
      <PageSteps {...pages}>
        {/* Without it, a page of finished trips would seem to speak for all of them. */}
        <span className="small quiet">
          {t("advisorWork.tripRange", {
            from: pages.offset + 1,
            to: Math.min(pages.offset + PAGE_SIZE, pages.total),
            total: pages.total,
          })}
        </span>
      </PageSteps>
    </div>
  );
}
