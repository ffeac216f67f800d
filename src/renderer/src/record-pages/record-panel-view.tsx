import { onDemand } from "@renderer/kit/on-demand";
import {
  TravelDecisions,
  TravelMoney,
  TravelPack,
  TravelTime,
  TripFees,
  TripOperations,
} from "@renderer/travel/panels";
import { ClientTrips } from "./client-trips";
import { Itinerary } from "./itinerary";
import { PersonOverview } from "./person-overview";
import { RecordOverview } from "./record-overview";
import { MONEY_TABS, recordPanel } from "./record-panel-rows";
import type { RecordPageProps } from "./record-subject";
import type { RecordTab } from "./record-tabs";
import { RelatedCollection } from "./related-collection";

const IntakeFilesPanel = onDemand(
  async () => (await import("@renderer/pages/files/intake-files-panel")).IntakeFilesPanel,
);
const TravelVersionedPlan = onDemand(
  async () => (await import("@renderer/travel/versions/travel-versioned-plan")).TravelVersionedPlan,
);
const TripPeople = onDemand(async () => (await import("@renderer/people/trip-people")).TripPeople);
const WorkspacePeople = onDemand(
  async () => (await import("@renderer/people/workspace-people")).WorkspacePeople,
);
const PersonRelationships = onDemand(
  async () => (await import("@renderer/people/person-relationships")).PersonRelationships,
);
const RecordNotes = onDemand(async () => (await import("./record-notes")).RecordNotes);

/** What a tab of a record shows. */
export function RecordPanelView({ tab, ...page }: RecordPageProps & { tab: RecordTab }) {
  const { workspaceId, name, subject } = page;
  const { model, record, travel, related } = subject;
  const { reference } = record;
  const place = { workspaceId, name, model };
  // The page of a record that can be edited offers above all tabs to resume its lost requests.
  const operations = { workspaceId, model, recovered: !!subject.entity.editing };

  const panel = recordPanel(subject, tab);
  switch (panel) {
    case "overview":
      return <RecordOverview {...page} />;
    case "person-overview":
      return <PersonOverview {...page} />;
    case "notes":
      return <RecordNotes workspaceId={workspaceId} model={model} record={record} />;
    case "files":
      return <IntakeFilesPanel workspaceId={workspaceId} context={reference} compact />;
    case "client-trips":
      return <ClientTrips {...place} record={record} />;
    case "trip-operations":
      return (
        <TripOperations
          {...operations}
          reference={reference}
          mode={tab === "bookings" ? "bookings" : "itinerary"}
        />
      );
    case "money":
      return (
        <TravelMoney {...operations} reference={reference} view={MONEY_TABS.find((view) => view === tab)} />
      );
    case "time":
      return <TravelTime {...operations} reference={reference} />;
    case "decisions":
      return <TravelDecisions {...operations} reference={reference} />;
    case "travel-pack":
      return <TravelPack {...operations} reference={reference} />;
    case "plan":
      return <TravelVersionedPlan workspaceId={workspaceId} model={model} reference={reference} />;
    case "trip-fees":
      return <TripFees {...operations} record={record} />;
    case "itinerary":
      return travel?.tripDays && <Itinerary {...place} reference={reference} query={travel.tripDays} />;
    case "bookings":
      return (
        travel?.tripBookings && (
          <RelatedCollection {...place} reference={reference} query={travel.tripBookings} />
        )
      );
    case "client-fees":
      return related
        .filter(({ entity }) => entity === "fee")
        .map((query) => <RelatedCollection key={query.id} {...place} reference={reference} query={query} />);
    case "client-people":
      return (
        travel?.clientPeople && (
          <WorkspacePeople {...place} record={record} query={travel.clientPeople} mode="client" />
        )
      );
    case "trip-people":
      return (
        travel?.tripPeople && (
          <TripPeople workspaceId={workspaceId} model={model} record={record} query={travel.tripPeople} />
        )
      );
    case "person-trips":
      return subject.personLayout ? (
        <PersonRelationships workspaceId={workspaceId} model={model} record={record} mode="trips" />
      ) : (
        travel?.personTrips && (
          <WorkspacePeople {...place} record={record} query={travel.personTrips} mode="personTrips" />
        )
      );
    default:
      return panel satisfies never;
  }
}
