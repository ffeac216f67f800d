/*
 * Edits where a trip goes, either as one destination or as a list of legs whose array order is the
 * order of travel. The legs belong to the caller and each change is handed up through `change`.
 * Only what the display needs is kept here: known place titles, the notice about a leg in use, and
 * the key of a leg just added. Dates are checked against the trip and the leg before, and the
 * results are shown as errors or warnings without altering the legs.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Labelled } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { MoveButtons } from "@renderer/kit/move-buttons";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { editRows } from "@renderer/util/edit-rows";
import { tellInput } from "@renderer/util/open-forms";
import { isOutsideTrip } from "@shared/records/operation-issues";
import { emptyLeg, type RouteLegRow } from "@shared/records/trip-creation";
import { Plus } from "lucide-react";
import { useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { DateRangeField } from "../../pickers/date-range-field";
import { ReferencePicker } from "../../pickers/reference-picker";
import { legDateTexts } from "../date-texts";
import { RowFields, type RowsPlace, RowText } from "./row-fields";

interface RouteRowsProps extends RowsPlace {
  rows: RouteLegRow[];
  /**
   * Takes the whole new list. A move also arrives this way, with the leg taken out and put back at
   * its new place: in [a, b, c], moving b down gives [a, c] first and then [a, c, b].
   */
  change(rows: RouteLegRow[]): void;
}

type DestinationPickerProps = Pick<RowsPlace, "workspaceId" | "model"> & {
  value: string;
  onChange(recordId: string): void;
  /**
   * Optional, since a lone destination has no heading that would need the title.
   */
  onTitle?(recordId: string, title: string): void;
};

function DestinationPicker({ workspaceId, model, value, onChange, onTitle }: DestinationPickerProps) {
  const { t } = useTranslation();
  const label = t("tripFlow.destination");
  return (
    <Labelled label={label} starred>
      {(control) => (
        <ReferencePicker
          {...control}
          workspaceId={workspaceId}
          model={model}
          field={{ label, entity: "place", required: true }}
          value={value}
          onChange={(recordId, title) => {
            // An empty or absent title is not passed on, so it can't replace one that is already
            // known. The same callback also serves as `onResolvedTitle`.
            if (title) onTitle?.(recordId, title);
            onChange(recordId);
          }}
          onResolvedTitle={onTitle}
        />
      )}
    </Labelled>
  );
}

/** For a trip to one place only. */
export function DestinationField({ workspaceId, model, rows, change }: RouteRowsProps) {
  // Writes back exactly one leg. An existing first leg keeps its key, dates and notes; without
  // one, an empty leg is made. Further legs would be dropped here, which is why this suits only a
  // trip to one place.
  return (
    <DestinationPicker
      workspaceId={workspaceId}
      model={model}
      value={rows[0]?.destinationId ?? ""}
      onChange={(destinationId) => change([{ ...(rows[0] ?? emptyLeg()), destinationId }])}
    />
  );
}

/** The legs of a trip, in the order of travel. */
export function RouteRows({
  workspaceId,
  model,
  input,
  maxLegs,
  rows,
  change,
}: RouteRowsProps & { maxLegs: number }) {
  const { t, i18n } = useTranslation();
  // Titles go by the place's record id, not by the leg's key, so they stay right when legs move
  // and are shared by two legs to the same place. Until a title is known, the heading shows the
  // id.
  const [titles, setTitles] = useState<Record<string, string>>({});
  const [blocked, setBlocked] = useState(false);
  // A ref, because noting the key needs no render of its own: the new leg coming in through `rows`
  // brings one.
  const added = useRef<string | null>(null);
  const { edit, remove, add } = editRows(rows, change);
  const tripStart = String(input.values.start_date ?? "");
  const tripEnd = String(input.values.end_date ?? "");

  // Runs after every render on purpose, as the new leg is on the page only once the caller has
  // passed the longer list back. Until its input is found the key stays noted and the next render
  // tries again.
  useLayoutEffect(() => {
    const search = added.current && document.getElementById(added.current)?.querySelector("input");
    if (!search) return;
    // Cleared before the focus moves; otherwise each later render would pull the focus back to
    // this leg.
    added.current = null;
    search.scrollIntoView({ block: "nearest" });
    search.focus({ preventScroll: true });
  });

  function addLeg() {
    const leg = emptyLeg();
    added.current = leg.key;
    add(leg);
  }

  // A leg that other rows refer to can't be removed, or they would point at nothing. Rows name
  // legs in two ways, by a single `leg` or by a list in `legs`: a person with `legs: ["a"]` keeps
  // leg "a" in place.
  function removeLeg(key: string) {
    const isUsed = Object.values(input.operations ?? {})
      .flat()
      .some((row) => ("leg" in row && row.leg === key) || ("legs" in row && row.legs.includes(key)));
    // Set on both outcomes, so that a removal that succeeds also clears the notice left by a
    // refused one.
    setBlocked(isUsed);
    if (isUsed) return;
    // Must come before the removal, while the leg's element can still be found by its id.
    tellInput(document.getElementById(key));
    remove(key);
  }

  const addButton = (
    <Button size="short" icon={Plus} disabled={rows.length >= maxLegs} onClick={addLeg}>
      {t("tripFlow.addLeg")}
    </Button>
  );

  return (
    <>
      <Head of="group" title={t("tripFlow.route")} line={t("tripFlow.routeHint")}>
        {addButton}
      </Head>
      {blocked && <Notice variant="bad">{t("tripFlow.linkedLeg")}</Notice>}
      {rows.map((leg, index) => {
        const { key, destinationId, start, end, notes } = leg;
        // Undefined for the first leg, which therefore has no overlap and no offer to use an
        // earlier departure.
        const previous = rows[index - 1];
        const isOutside = isOutsideTrip(leg, input.values);
        // Days are compared as text, which follows time as long as they are written year first
        // with fixed widths. A leg that starts and ends on the same day is in order.
        const isBackwards = Boolean(start && end && end < start);
        const dateError = isOutside
          ? t("tripFlow.dateConflict")
          : isBackwards
            ? t("tripFlow.dateOrder")
            : null;
        // Leaving one place and reaching the next on the same day is fine: after a leg that ends
        // on the 5th, a start on the 5th passes and one on the 4th overlaps. A leg outside the
        // trip shows its date error instead of this warning.
        const overlaps = Boolean(previous?.end && start && start < previous.end) && !isOutside;
        const title = [
          t("tripFlow.legNumber", { number: index + 1 }),
          titles[destinationId] ?? destinationId,
        ];
        const dates = [start, end].map((day) => day || t("tripFlow.unsetDate")).join(" → ");
        return (
          <RowFields
            key={key}
            id={key}
            title={title.filter(Boolean).join(" · ")}
            note={start || end ? dates : t("tripFlow.datesOptional")}
            keep={rows.length === 1}
            onRemove={() => removeLeg(key)}
            actions={
              <MoveButtons
                labels={[t("tripFlow.up"), t("tripFlow.down")]}
                size="short"
                index={index}
                count={rows.length}
                onMove={(delta) => change(rows.toSpliced(index, 1).toSpliced(index + delta, 0, leg))}
              />
            }
          >
            <DestinationPicker
              workspaceId={workspaceId}
              model={model}
              value={destinationId}
              onChange={(recordId) => edit(key, { destinationId: recordId })}
              onTitle={(recordId, known) => setTitles((current) => ({ ...current, [recordId]: known }))}
            />
            <div>
              <DateRangeField
                label={t("tripFlow.dateRange")}
                value={{ start, end }}
                onChange={(range) => edit(key, range)}
                copy={legDateTexts(t)}
                locale={i18n.language}
                min={tripStart || undefined}
                max={tripEnd && tripEnd >= tripStart ? tripEnd : undefined}
                error={dateError}
              />
              <p className="hint flex flex-wrap gap-x-3">
                {index === 0 && tripStart && !start && !end && (
                  <LinkButton onClick={() => edit(key, { start: tripStart, end: tripEnd })}>
                    {t("tripFlow.useTripDates")}
                  </LinkButton>
                )}
                {previous?.end && !start && (
                  <LinkButton onClick={() => edit(key, { start: previous.end })}>
                    {t("tripFlow.usePreviousDeparture")}
                  </LinkButton>
                )}
                {tripEnd && !end && start <= tripEnd && (
                  <LinkButton onClick={() => edit(key, { end: tripEnd })}>
                    {t("tripFlow.useTripEnd")}
                  </LinkButton>
                )}
              </p>
            </div>
            <RowText
              label={t("tripFlow.notes")}
              span="full"
              value={notes}
              onChange={(text) => edit(key, { notes: text })}
            />
            {overlaps && <Notice variant="warn">{t("tripFlow.chronology")}</Notice>}
          </RowFields>
        );
      })}
      <Toolbar>{addButton}</Toolbar>
    </>
  );
}
