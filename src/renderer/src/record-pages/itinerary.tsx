/*
 * Shows a trip as a list of its days, with the bookings of each day beneath it. Itinerary pages
 * through the day records with the query it is given, using the trip as context. Each Day then
 * looks in the model for queries that lead from a day to bookings and renders a DayBookings for
 * each, which reads and pages on its own. Errors and paging of the days are therefore separate
 * from those of the bookings.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { EmptyState } from "@renderer/kit/empty-state";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { Calendar } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DayBookings } from "./day-bookings";

const PAGE_SIZE = 30;
/**
 * Compared with a query's `entity` to find those that return bookings; a model without such
 * queries shows its days with no bookings beneath.
 */
const BOOKING_ENTITY = "trip_item";

interface ItineraryProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  /** The trip. */
  reference: ZolReference;
  /** Reads its days. */
  query: ZolQuery;
}

/** A trip day by day, as its records tell it. */
export function Itinerary({ query, ...place }: ItineraryProps) {
  const { t } = useTranslation();
  const { workspaceId, model, reference } = place;
  // The entity of the days. If the model has none by that key, no day is drawn, since Day needs it
  // to format its fields.
  const entity = model.entities.find(({ key }) => key === query.entity);
  // Guards the sort below: a model whose days lack `day_number` is queried without one, and the
  // spread then adds nothing.
  const isNumbered = entity && Object.hasOwn(entity.fields, "day_number");
  const request = {
    queryId: query.id,
    modelDigest: model.modelDigest,
    context: reference,
    ...(isNumbered && { sort: { field: "day_number", direction: "asc" as const } }),
  };
  const { value, error, loading, pages } = useQueryPages(workspaceId, request, PAGE_SIZE);

  return (
    <div className="grid gap-6">
      <p className="quiet">{t("workspaceHub.itineraryIntro")}</p>
      <ReadErrorMessage error={error} value={value} />
      {!value && loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value?.rows.length === 0 && (
        <EmptyState icon={Calendar} title={t("workspaceHub.noDays")}>
          {t("workspaceHub.noDaysHint")}
        </EmptyState>
      )}
      {entity &&
        value?.rows.map((day, index) => (
          <Day
            key={zolIdentity(day.reference)}
            {...place}
            day={day}
            entity={entity}
            position={pages.offset + index + 1}
          />
        ))}
      <PageSteps {...pages} />
      <p className="small quiet">{t("workspaceHub.itineraryBoundary")}</p>
    </div>
  );
}

interface DayProps extends Omit<ItineraryProps, "reference" | "query"> {
  day: ZolRecord;
  entity: ZolEntity;
  /**
   * Counts from 1 across pages: with an offset of 30, the row at index 4 is number 35.
   */
  position: number;
}

function Day({ workspaceId, name, model, day, entity, position }: DayProps) {
  // Uses the first that isn't empty. A day with neither a date nor a number of its own gets its
  // position in the list, such as "35".
  const label =
    displayValue(day, entity, "date") || displayValue(day, entity, "day_number") || String(position);
  const notes = displayValue(day, entity, "notes");
  // Matches on both ends, from this day's entity to bookings. Several queries can fit, and each
  // gets its own list; the day's reference is their context.
  const queries = model.queries.filter(
    (query) => query.contextEntity === entity.key && query.entity === BOOKING_ENTITY,
  );
  return (
    <section className="grid gap-x-6 gap-y-1 border-border border-t pt-4 @min-[34rem]/page:grid-cols-[8rem_minmax(0,1fr)]">
      <p className="quiet flex h-6 items-center gap-2">
        <Calendar className="icon" />
        {label}
      </p>
      <div className="grid gap-1">
        <h3>
          <button
            type="button"
            className="name-link read strong"
            onClick={() => openWorkspaceRecord(workspaceId, name, day.reference)}
          >
            {day.title}
          </button>
        </h3>
        {notes && <p className="soft whitespace-pre-wrap wrap-anywhere">{notes}</p>}
        {queries.map(({ id }) => (
          <DayBookings
            key={id}
            workspaceId={workspaceId}
            name={name}
            model={model}
            query={{ queryId: id, modelDigest: model.modelDigest, context: day.reference }}
          />
        ))}
      </div>
    </section>
  );
}
