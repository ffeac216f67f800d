/*
 * Builds the home page of a workspace from its model. A travel workspace gets a preview of its
 * next departures through a compact QueryCards; another one gets entries to its work and pages,
 * then a card for each collection to be shown. The travel highlights depend on travelOperations
 * alone, not on the kind of experience. A workspace that isn't for travel and has no entities is
 * also offered a booking link.
 */
import { collectionNavigationKeys } from "@renderer/content/collection-navigation";
import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { AdvisorBookingLink } from "@renderer/hosted/advisor-booking-link";
import { Button } from "@renderer/kit/button";
import { Feature } from "@renderer/kit/feature";
import { Head } from "@renderer/kit/head";
import { onDemand } from "@renderer/kit/on-demand";
import { localDate } from "@renderer/util/local-date";
import { tripStatusFilter, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { ArrowUpRight, Check, Database, FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { QueryCards, type QueryCardsProps } from "./query-cards";

/**
 * Loaded when it is first needed, so that workspaces without travel operations don't have to fetch
 * the module.
 */
const TravelWorkspaceHighlights = onDemand(
  async () => (await import("@renderer/travel/forms/travel-workspace-highlights")).TravelWorkspaceHighlights,
);

interface WorkspaceOverviewProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
}

/** The home of a workspace with business records. */
export function WorkspaceOverview({ workspaceId, name, model }: WorkspaceOverviewProps) {
  const { t } = useTranslation();
  const experience = workspaceExperience(model);
  // Since experience is a const as well, TypeScript carries this check over to the places that
  // test isTravel, which is what makes experience.trip available there.
  const isTravel = experience.kind === "travel";

  return (
    <>
      <Head
        of="page"
        title={t("workspaceHub.home")}
        line={t(isTravel ? "recordNavigation.homeIntro" : "workspaceHub.genericIntro")}
      />
      <div className="parts">
        {!isTravel && model.entities.length === 0 && (
          <section>
            <Head title={t("advisorBooking.title")} line={t("advisorBooking.intro")} className="mb-0" />
            <AdvisorBookingLink />
          </section>
        )}
        {model.travelOperations === 1 && (
          <TravelWorkspaceHighlights workspaceId={workspaceId} model={model} />
        )}
        {!isTravel && (
          <div className="grid gap-3 @min-[34rem]/page:grid-cols-2">
            <Feature
              icon={Check}
              title={t("blueprint.genericWork")}
              line={t("blueprint.genericWorkIntro")}
              action={t("workspaceHub.openWork")}
              onOpen={() => openWorkspaceSection(workspaceId, name, "work")}
            />
            <Feature
              icon={FileText}
              title={t("blueprint.genericKnowledge")}
              line={t("workspaceHub.knowledgeIntro")}
              action={t("workspaceHub.openPages")}
              onOpen={() => openWorkspaceSection(workspaceId, name, "pages")}
            />
          </div>
        )}
        {isTravel ? (
          <Departures workspaceId={workspaceId} name={name} model={model} trip={experience.trip} />
        ) : (
          <CollectionCards workspaceId={workspaceId} name={name} model={model} />
        )}
      </div>
    </>
  );
}

/**
 * The trip entity is taken out and the rest stays together in view, because QueryCards expects it
 * under the name entity. The date is worked out anew with each render, so a page that renders
 * again after midnight asks from the new day on.
 */
function Departures({ trip, ...view }: WorkspaceOverviewProps & { trip: ZolEntity }) {
  const { t } = useTranslation();
  const { workspaceId, name, model } = view;
  return (
    <section>
      <Head title={t("workspaceHub.upcomingTrips")}>
        <Button variant="bare" size="short" onClick={() => openWorkspaceSection(workspaceId, name, "trips")}>
          {t("workspaceHub.allTrips")}
        </Button>
      </Head>
      <QueryCards
        {...view}
        entity={trip}
        query={{ queryId: "trip:all", modelDigest: model.modelDigest, ...departuresFrom(trip, localDate()) }}
        compact
        previewLayout="list"
      />
    </section>
  );
}

/** The next ones first, where the model has dates to tell them by. */
function departuresFrom(
  trip: ZolEntity,
  today: string,
): Pick<NonNullable<QueryCardsProps["query"]>, "sort" | "filters"> {
  // Sorting or filtering by a field which the model lacks, or which holds no date, makes no sense.
  // The query then goes out with neither, and the preview shows the first few trips in whatever
  // order the answer has.
  if (trip.fields.start_date?.type !== "date") return {};
  const status = tripStatusFilter(trip, "active");
  // The comparison includes today, so a trip that starts today is still listed and one that
  // started yesterday is not. An absent or empty status list adds no status key, since spreading
  // undefined or 0 into an object adds nothing; the date filter then stands alone.
  return {
    sort: { field: "start_date", direction: "asc" },
    filters: { ...(status?.length && { status }), start_date: { op: "gte", value: today } },
  };
}

function CollectionCards({ workspaceId, name, model }: WorkspaceOverviewProps) {
  // Either of the two is enough for the navigation keys to decide which collections appear and in
  // what order. Without both, the entities are shown as the model lists them.
  const isArranged = model.presentation !== undefined || model.blueprint !== undefined;
  // A key without an entity yields an empty array, which flatMap drops. With the keys "a" and "b"
  // and an entity for "b" alone, one card is left instead of a hole that would fail on
  // destructuring below.
  const entities = isArranged
    ? collectionNavigationKeys(model).flatMap(
        (key) => model.entities.find((entity) => entity.key === key) ?? [],
      )
    : model.entities;
  // Returning nothing keeps an empty grid from taking up a place among the parts of the page.
  if (entities.length === 0) return null;
  return (
    <div className="grid gap-3 grid-cols-2 @min-[34rem]/page:grid-cols-3">
      {entities.map(({ key, plural }) => (
        <button
          key={key}
          type="button"
          className="card flex items-center gap-3"
          onClick={() => openWorkspaceSection(workspaceId, name, "collection", key)}
        >
          <Database className="icon text-dim" />
          <strong className="strong min-w-0 flex-1 wrap-anywhere">{plural}</strong>
          <ArrowUpRight className="icon tiny text-dim" />
        </button>
      ))}
    </div>
  );
}
