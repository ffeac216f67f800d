/*
 * Lets the user type a week's hours into a grid, keeps them as a draft and passes them on as one
 * batch to be reviewed. The draft holds edits and added rows, and the edits are laid over the
 * cells read from the timesheet. The first change freezes the timesheet the grid is compared with,
 * and renewing it or saving moves the grid on. The parent must mount it anew for another week, by
 * a key, since the frozen state and the open review belong to one week.
 */
import { Button } from "@renderer/kit/button";
import { Table } from "@renderer/kit/table";
import { Toolbar } from "@renderer/kit/toolbar";
import { latestState, NOTHING_TO_CHECK } from "@renderer/records/operations/use-basis";
import { readKept } from "@renderer/util/kept-drafts";
import { localKeys } from "@renderer/util/local-storage";
import { useKeptState } from "@renderer/util/use-kept-state";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { usualCurrency } from "../money/money-forms";
import { AddedRows } from "./added-rows";
import { firstActivity } from "./time-entries";
import type { TimesheetProps } from "./timesheet-props";
import styles from "./week-entries.module.css";
import {
  type AddedWork,
  cellKey,
  type HoursEdits,
  hasChange,
  hoursText,
  isBatchReady,
  lastWeeksWork,
  movedHours,
  otherWorks,
  shownHours,
  unsavedHours,
  type WeekCell,
  type WeekWork,
  weekBatch,
  weekCells,
  weekDays,
  weekRow,
  weekWorks,
  withHours,
  workKey,
} from "./week-grid";
import { WeekReview } from "./week-review";
import { WeekRow } from "./week-row";

interface WeekEntriesProps extends TimesheetProps {
  /** Under it the hours are kept until they are saved. */
  draftKey: string;
  /**
   * Any day of the week; the grid works out the seven dates from it.
   */
  day: string;
  /** Shows a day by itself. */
  onDay(date: string): void;
  /** Told the day while hours of its week are typed and not saved; null otherwise. */
  onUnsaved(day: string | null): void;
}

const work = { trip_id: z.string(), activity: z.string() };
/**
 * What is kept may no longer have this shape, so it is checked when read. Hours stay the text that
 * was typed, and saved is the cell's text at the time of the edit, which shows whether anything
 * changed.
 */
const draftSchema = z.object({
  edits: z.array(
    z.object({
      ...work,
      row: z.optional(z.string()),
      date: z.string(),
      hours: z.string(),
      saved: z.string(),
    }),
  ),
  added: z.array(z.object({ ...work, key: z.string() })),
});
const EMPTY: z.infer<typeof draftSchema> = { edits: [], added: [] };

/** The latest week with hours that were typed and not saved, of all that are kept under keys that begin like this. */
export function unsavedWeek(beginning: string): string | null {
  // A cell that was emptied or set to 0 doesn't count, and neither does a draft that fails the
  // schema.
  const hasHours = (key: string) =>
    readKept(key, (kept) => draftSchema.safeParse(kept).data ?? null)?.edits.some(
      ({ hours }) => Number(hours) > 0,
    );
  // The keys share their beginning and end in the first day of their week, year first, so sorting
  // them as text sorts them by date. The last one, cut after the beginning, is the day to show.
  const keys = localKeys().filter((key) => key.startsWith(beginning) && hasHours(key));
  return keys.sort().at(-1)?.slice(beginning.length) ?? null;
}

/**
 * Two added rows can have the same trip and activity, so these can't serve to tell the rows apart.
 */
const keyed = (work: WeekWork): AddedWork => ({ ...work, key: crypto.randomUUID() });

/** The user's hours of one week, typed into a grid and saved together. */
export function WeekEntries({ draftKey, day, onDay, onUnsaved, ...sheet }: WeekEntriesProps) {
  const { t } = useTranslation();
  const { model, reference, state } = sheet;
  // A kept draft can be older than the timesheet, so its edits are first checked against the
  // week's present cells. Added rows come back as they were.
  const [draft, changeDraft] = useKeptState(draftKey, draftSchema, (kept) => ({
    ...kept,
    edits: unsavedHours(kept.edits, weekCells(state.data.operations, weekDays(day))),
  }));
  const { edits: entered, added } = draft ?? EMPTY;
  const typed = useMemo(() => entered.filter(hasChange), [entered]);
  const isUnsaved = typed.length > 0;
  // Needs an onUnsaved that stays the same function between renders, or it would report again
  // after each of them.
  useEffect(() => onUnsaved(isUnsaved ? day : null), [isUnsaved, day, onUnsaved]);
  const edits: HoursEdits = useMemo(
    () => new Map(typed.map((edit) => [cellKey(edit, edit.date), edit])),
    [typed],
  );
  // From the first edit on, the week stays as the user saw it then.
  const [frozen, setFrozen] = useState<typeof state | null>(isUnsaved ? state : null);
  const [isReviewing, setReviewing] = useState(false);
  const table = useRef<HTMLTableElement>(null);
  const [hasUnreadable, setHasUnreadable] = useState(false);

  const basis = frozen ?? state;
  const { operations } = basis.data;
  const { trip: trips = [] } = operations.records;
  const days = useMemo(() => weekDays(day), [day]);
  const cells = useMemo(() => weekCells(operations, days), [operations, days]);
  const works = useMemo(() => weekWorks(cells, added), [cells, added]);
  // In the same order as works. The left works come after them in the table, find nothing at their
  // index and get their cells there.
  const rows = useMemo(() => works.map((work) => weekRow(work, days, cells)), [works, days, cells]);
  // Of hours that stayed where they were when their row became other work.
  const leftWorks = otherWorks(entered, works);
  // The week as last read, even while the grid is frozen. The batch is made from both, the cells
  // the user saw and the ones that stand now.
  const standing = useMemo(() => weekCells(state.data.operations, days), [state, days]);
  const batch = weekBatch(edits, cells, usualCurrency({ model }), standing, trips);

  const enterHours = useCallback(
    ({ trip_id, activity, row, date, hours: saved }: WeekCell, hours: string) => {
      changeDraft((last) => {
        const { edits, added } = last ?? EMPTY;
        const changed = withHours(edits, { trip_id, activity, row, date, hours, saved });
        // The first change holds the present state and later ones keep that same state. Once the
        // last changed cell is back at its saved hours, the grid follows the timesheet again.
        setFrozen((held) => (changed.some(hasChange) ? (held ?? state) : null));
        return { edits: changed, added };
      });
    },
    [state, changeDraft],
  );
  // Needs the old rows beside the new ones, as hours can only move along if it is known which work
  // their row had before. Edits and rows go into the draft together, so neither is kept without
  // the other.
  const setAdded = (rows: AddedWork[]) =>
    changeDraft((last) => ({ edits: movedHours(last?.edits ?? [], rows, cells, added), added: rows }));

  // A day that can't be read gives no week. The return has to stay below the hooks, which must run
  // in the same order on every render.
  const [monday] = days;
  if (!monday) return <p className="quiet">{t("travelTime.noEntries")}</p>;

  const newRow = () =>
    keyed({
      trip_id: (reference?.entity === "trip" ? reference.recordId : trips[0]?.id) ?? "",
      activity: firstActivity(model),
    });

  /** The first cell with something else than a number, which only the field itself knows. */
  function findUnreadable() {
    // A number field reports an empty value for text it can't read, so the draft would take it for
    // a cleared cell. Only the element's validity tells the difference.
    const inputs = table.current?.querySelectorAll("input") ?? [];
    const unreadable = [...inputs].find(({ validity }) => validity.badInput);
    setHasUnreadable(unreadable !== undefined);
    return unreadable;
  }

  // The unreadable cell comes first, so that the browser points to it before the batch is judged.
  // For this the button stays enabled while there is such a cell, even if the batch isn't ready.
  function review() {
    const unreadable = findUnreadable();
    if (unreadable) return void unreadable.reportValidity();
    if (!isBatchReady(batch)) return;
    // The model may have been read anew since.
    setFrozen({ ...basis, modelDigest: model.modelDigest });
    setReviewing(true);
  }

  /** Goes over to the latest timesheet. What was entered there meanwhile stands, in place of what was typed into its cell. */
  async function renew() {
    // If nothing could be fetched, the draft and the frozen state stay untouched.
    const latest = await latestState(sheet.workspaceId, basis);
    if (!latest) return null;
    const latestCells = weekCells(latest.data.operations, days);
    const left = unsavedHours(typed, latestCells);
    setFrozen(latest);
    changeDraft(() => ({ edits: left, added }));
    sheet.refresh();
    if (left.length === 0) return null;
    // Lists typed hours that gave way to the latest timesheet: 3 typed where 2 now stands reads "2
    // ← 3". The comparison is by identity, so unsavedHours has to hand back the same edit objects.
    // Edits that were empty or 0 are left out.
    const changes = typed
      .filter((edit) => !left.includes(edit) && Number(edit.hours))
      .map((edit) => {
        const hours = hoursText(latestCells.get(cellKey(edit, edit.date)));
        return `${t("travelTime.hoursFor", { ...edit })}: ${shownHours(hours) || 0} ← ${edit.hours}`;
      });
    return changes.length > 0 ? changes : NOTHING_TO_CHECK;
  }

  return (
    <>
      <p className="quiet mb-3">{t("travelTime.weekHint")}</p>
      <Table ref={table} label={t("travelTime.week")} className={styles.week} onInput={findUnreadable}>
        <thead>
          <tr>
            <th scope="col">{t("travelTime.tripActivity")}</th>
            {days.map((date) => (
              <th key={date} scope="col">
                <button type="button" onClick={() => onDay(date)}>
                  {date.slice("YYYY-".length)}
                </button>
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {[...works, ...leftWorks].map((work, index) => (
            <WeekRow
              key={work.row ?? workKey(work)}
              work={work}
              trip={trips.find(({ id }) => id === work.trip_id)}
              cells={rows[index] ?? weekRow(work, days, cells)}
              edits={edits}
              onHours={enterHours}
              onDay={onDay}
            />
          ))}
        </tbody>
      </Table>
      <Toolbar>
        <Button onClick={() => setAdded([...added, ...lastWeeksWork(operations, monday, works).map(keyed)])}>
          {t("travelTime.copyStructure")}
        </Button>
        <Button onClick={() => setAdded([...added, newRow()])}>{t("travelTime.addRow")}</Button>
        <Button
          variant="primary"
          className="end"
          disabled={!hasUnreadable && !isBatchReady(batch)}
          onClick={review}
        >
          {t("travelTime.reviewWeek")}
        </Button>
      </Toolbar>
      {batch.some(({ id, duration_seconds }) => id && duration_seconds <= 0) && (
        <p className="hint bad text-right" role="status">
          {t("travelTime.savedStay")}
        </p>
      )}
      <AddedRows rows={added} trips={trips} model={model} onChange={setAdded} />
      {isReviewing && (
        <WeekReview
          workspaceId={sheet.workspaceId}
          state={basis}
          batch={batch}
          renew={renew}
          onSaved={() => {
            // The rows are there by what was saved in them.
            changeDraft(() => null);
            setFrozen(null);
            sheet.refresh();
          }}
          close={() => {
            // With unsaved hours the frozen week stays, so that closing the review doesn't change
            // the grid under them.
            setReviewing(false);
            if (!isUnsaved) setFrozen(null);
          }}
        />
      )}
    </>
  );
}
