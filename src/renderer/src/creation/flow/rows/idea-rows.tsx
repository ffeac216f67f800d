/*
 * Edits the first ideas for a trip, each with a title, a type and, if wanted, a leg, a date and a
 * time. The rows belong to the parent, and each edit goes through `editRows` to `change`. The legs
 * are only read: they become the options to which an idea can be assigned, labelled with their
 * number and the title of their destination. Those titles come from `useRecordTitles` and are
 * looked up by reference key.
 */
import { Button } from "@renderer/kit/button";
import { onAdd } from "@renderer/kit/on-add";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { editRows } from "@renderer/util/edit-rows";
import type { ItineraryRow, RouteLegRow } from "@shared/records/trip-creation";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { draftReferenceKey } from "../flow-drafts";
import { useRecordTitles } from "../use-record-titles";
import { RowFields, RowOption, type RowsPlace, RowText } from "./row-fields";

/**
 * At this many rows the add button is disabled.
 */
const MAX_IDEAS = 100;

interface IdeaRowsProps extends RowsPlace {
  legs: RouteLegRow[];
  rows: ItineraryRow[];
  change(rows: ItineraryRow[]): void;
}

/**
 * An empty `leg` is a valid choice and means the whole trip, and an empty `date` shows the idea as
 * unscheduled. The name and kind also start empty, but their inputs are marked as required.
 */
const newIdea = () => ({ key: crypto.randomUUID(), name: "", kind: "", leg: "", date: "", time: "" });

/** First ideas for the itinerary. */
export function IdeaRows({ workspaceId, model, legs, rows, change }: IdeaRowsProps) {
  const { t } = useTranslation();
  const { edit, remove, add } = editRows(rows, change);
  // Builds the reference both for loading the titles and for finding them again. The two uses must
  // agree, or the lookup by `draftReferenceKey` would miss.
  const placeOf = ({ destinationId }: RouteLegRow) => ({ entity: "place", recordId: destinationId });
  // Legs without a destination are left out, as there is no record whose title could be loaded.
  const titles = useRecordTitles(
    workspaceId,
    model,
    legs.filter(({ destinationId }) => destinationId).map(placeOf),
  );
  // An idea stores the key of its leg, while the number shown comes from the position. After a leg
  // before it is removed, the idea still belongs to the same leg under a new number.
  const legOptions = legs.map((leg, index) => {
    const title = [t("tripFlow.legNumber", { number: index + 1 }), titles[draftReferenceKey(placeOf(leg))]];
    // Drops a title that is missing, so no separator is left hanging: "Leg 2" and "Rome" give "Leg
    // 2 · Rome", and without a title just "Leg 2".
    return { value: leg.key, label: title.filter(Boolean).join(" · ") };
  });

  return (
    <>
      <p className="quiet">{t("tripFlow.ideasHint")}</p>
      {rows.map(({ key, name, kind, leg, date, time }, index) => (
        <RowFields
          key={key}
          title={t("tripFlow.ideaNumber", { number: index + 1 })}
          onRemove={() => remove(key)}
        >
          <RowText
            label={t("tripFlow.title")}
            span="full"
            required
            value={name}
            onChange={(text) => edit(key, { name: text })}
          />
          <RowOption
            label={t("tripFlow.type")}
            model={model}
            of={["trip_item", "kind"]}
            required
            value={kind}
            onChange={(option) => edit(key, { kind: option })}
          />
          <SelectField
            label={t("tripFlow.leg")}
            value={leg}
            options={[{ value: "", label: t("tripFlow.wholeTrip") }, ...legOptions]}
            onChange={(chosen) => edit(key, { leg: chosen })}
          />
          <RowText
            label={t("tripFlow.date")}
            type="date"
            value={date}
            onChange={(day) => edit(key, { date: day })}
          />
          <RowText
            label={t("tripFlow.time")}
            type="time"
            value={time}
            onChange={(hour) => edit(key, { time: hour })}
          />
          {!date && <p className="small quiet">{t("tripFlow.unscheduled")}</p>}
        </RowFields>
      ))}
      <Toolbar>
        <Button icon={Plus} disabled={rows.length >= MAX_IDEAS} onClick={onAdd(() => add(newIdea()))}>
          {t("tripFlow.addIdea")}
        </Button>
      </Toolbar>
    </>
  );
}
