import { Disclosure } from "@renderer/kit/disclosure";
import { onDemand } from "@renderer/kit/on-demand";
import { Row } from "@renderer/kit/row";
import { SharedBrief } from "@renderer/records/operations/shared-brief";
import { openReference } from "@renderer/references/follow-reference";
import { TripOperations } from "@renderer/travel/panels";
import { zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolQuery } from "@shared/records/zol-model";
import { ChevronRight, Link } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ClientTrips } from "./client-trips";
import { ReadTask } from "./read-task";
import { FoldedDetails, RecordDetails } from "./record-details";
import type { RecordPageProps, RecordSubject } from "./record-subject";
import { hasTripLegs } from "./record-tabs";
import { RelatedCollection } from "./related-collection";

const TripSetup = onDemand(async () => (await import("./route/trip-setup")).TripSetup);
const WorkspacePeople = onDemand(
  async () => (await import("@renderer/people/workspace-people")).WorkspacePeople,
);

/** The first tab of any record but a person's. */
export function RecordOverview(page: RecordPageProps) {
  const { t } = useTranslation();
  const { workspaceId, name, subject, offline } = page;
  const { model, record, kind, trip, travel, related, isAdvisorCore } = subject;
  const place = { workspaceId, name, model };
  const hasCommands = !!model.workspaceCommands;

  return (
    <div className="parts">
      {kind === "trip" && !isAdvisorCore && hasCommands && hasTripLegs(subject) && (
        <TripSetup workspaceId={workspaceId} model={model} record={record} />
      )}
      {trip && hasCommands && (
        <TripOperations
          workspaceId={workspaceId}
          model={model}
          reference={trip.reference}
          mode="bookings"
          bookingId={record.reference.recordId}
        />
      )}
      {kind === "client" && <ClientTrips {...place} record={record} compact />}
      {hasCommands && subject.entity.brief !== undefined && <RecordBrief {...page} />}
      {kind === "person" && travel?.personClients && (
        <WorkspacePeople {...place} record={record} query={travel.personClients} mode="personClients" />
      )}
      {!travel &&
        related.map((query) => (
          <RelatedCollection key={query.id} {...place} reference={record.reference} query={query} />
        ))}
      <RecordDetails {...page} />
      <div>
        <FoldedDetails {...page} />
        <RelatedRecords subject={subject} />
        <Disclosure title={t("recordProfile.readTask")} rememberAs="read-task">
          <ReadTask
            key={zolIdentity(record.reference)}
            workspaceId={workspaceId}
            model={model}
            record={record}
            offline={offline}
          />
        </Disclosure>
      </div>
    </div>
  );
}

function RecordBrief({ workspaceId, subject }: RecordPageProps) {
  const { t } = useTranslation();
  const { model, record, kind, entity } = subject;
  const brief = { workspaceId, model, reference: record.reference, recovered: !!entity.editing };
  if (kind === "trip")
    return (
      <SharedBrief
        {...brief}
        compact
        title={t("tripOverview.brief")}
        emptyHint={t("tripOverview.emptyBrief")}
      />
    );
  if (kind === "client")
    return (
      <SharedBrief
        {...brief}
        compact
        title={t("workspaceOps.clientBrief")}
        emptyHint={t("workspaceOps.clientBriefEmpty")}
      />
    );
  return <SharedBrief {...brief} />;
}

/** Elsewhere the same queries stand on the page itself. */
function relatedQueries({ kind, travel, profile, person, related }: RecordSubject): ZolQuery[] {
  if (!travel || kind === "client" || profile || person) return [];
  if (kind !== "trip") return related;
  const ownTabs = [travel.tripBookings?.id, travel.tripDays?.id, travel.tripPeople?.id];
  return related.filter(({ id, entity }) => !ownTabs.includes(id) && !["trip_leg", "fee"].includes(entity));
}

function RelatedRecords({ subject }: { subject: RecordSubject }) {
  const { t } = useTranslation();
  const queries = relatedQueries(subject);
  if (queries.length === 0) return null;
  return (
    <Disclosure title={t("recordNavigation.relatedRecords")} rememberAs="related-records">
      {queries.map(({ id, label }) => (
        <Row
          key={id}
          icon={Link}
          label={label}
          more={<ChevronRight className="icon tiny" />}
          onClick={() => openReference(zolContentReference(subject.record.reference))}
        />
      ))}
    </Disclosure>
  );
}
