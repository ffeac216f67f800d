/*
 * Checks the time sheet's logic without rendering it: the forms for a single entry, then the grid
 * of a week. An entry's form is built from the model, the trips and perhaps an entry or a timer,
 * and its build turns typed texts into the values to be sent. In the grid, weekCells sorts entries
 * into cells, edits lie beside them in a map, and weekBatch joins the two into entries to save,
 * which isBatchReady accepts or holds back as a whole. Seconds are what is stored, while minutes
 * and hours are only typed and shown.
 */
import {
  durationText,
  secondsByClass,
  stoppedTimers,
  timerSeconds,
} from "@renderer/travel/time/time-entries";
import { enterTime, startTimer, type TimeForms } from "@renderer/travel/time/time-forms";
import {
  cellKey,
  type HoursEdit,
  isBatchReady,
  lastWeeksWork,
  movedHours,
  unsavedHours,
  weekBatch,
  weekCells,
  weekDays,
  weekRow,
  weekWorks,
} from "@renderer/travel/time/week-grid";
import { t } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { describe, expect, it } from "vitest";

const timesheet = (time_entry: FlatRow[], time_session: FlatRow[] = []) =>
  ({ actor: "ada", records: { time_entry, time_session } }) as unknown as TravelOperations;

describe("an entry of the timesheet", () => {
  // The default activity, booking, isn't among these options. The form of an entry therefore
  // starts with research here, while that of a timer starts with booking.
  const activity = { options: [{ key: "research", label: "Research" }] };
  const blueprint = {
    status: "ready",
    effective: { operationalDefaults: { time: { activity: "booking", roundingMinutes: 15 } } },
  };
  const model = { entities: [{ key: "time_entry", fields: { activity } }], blueprint, currency: "JPY" };
  const forms: TimeForms = {
    t,
    records: {},
    model: model as unknown as ZolModel,
    tripId: "peru",
    day: "2027-06-12",
  };
  const entry: FlatRow = {
    id: "e",
    title: "Call",
    trip_id: "lima",
    date: "2027-06-01",
    activity: "research",
    classification: "hourly_billable",
    currency: "KWD",
    status: "logged",
    duration_seconds: 61,
    rate_minor: 12_125,
    internal_rate_minor: null,
  };
  // Runs for 90 seconds across midnight in UTC. Its name begins with the id of its trip, which the
  // title of the reviewed entry leaves out.
  const timer = {
    id: "timer",
    name: "lima · Peru by rail",
    trip_id: "lima",
    started_at: "2027-06-11T23:59:00Z",
    stopped_at: "2027-06-12T00:00:30Z",
  };
  // Lays the typed texts over the initial ones, as a user would who touches nothing else. What
  // build throws comes through, which the checks for refused input rely on.
  const sent = (form: ReturnType<typeof enterTime>, typed: object = {}) =>
    form.build?.({ ...form.initial, ...typed });

  it("starts from the day and trip shown, and keeps an unknown cost unknown", () => {
    const form = enterTime(forms);
    expect(form.initial).toMatchObject({
      trip_id: "peru",
      date: "2027-06-12",
      minutes: "",
      activity: "research",
      classification: "needs_review",
      currency: "JPY",
    });
    expect(startTimer(forms).initial).toEqual({ trip_id: "peru", activity: "booking" });
    // 0.02 minutes are 1.2 seconds, sent as 1. The yen has no smaller unit, so 5000 stays 5000.
    // The cost that wasn't typed becomes null and not 0, since 0 would say that the work cost
    // nothing.
    expect(sent(form, { title: "Call", minutes: "0.02", rate: "5000" })).toEqual({
      title: "Call",
      trip_id: "peru",
      date: "2027-06-12",
      activity: "research",
      classification: "needs_review",
      currency: "JPY",
      duration_seconds: 1,
      rate_minor: 5000,
      internal_rate_minor: null,
      notes: "",
    });
    // Half a yen can't be written in whole minor units, so it is refused and not rounded.
    expect(() => sent(form, { rate: "0.5" })).toThrow();
    expect(() => sent(form, { rate: "1", currency: "yen?" })).toThrow();
  });

  it("is in the currency of its trip, until an amount was typed", () => {
    const records = {
      trip: [
        { id: "lima", billing_currency: "USD" },
        { id: "peru", billing_currency: null },
      ],
    };
    const form = enterTime({ ...forms, records, tripId: "" });
    // Calls what the trip field does when lima is chosen: it returns the values that the choice
    // brings to other fields, given what the form holds by then.
    const brings = (from: object) =>
      form.fields.find(({ key }) => key === "trip_id")?.brings?.("lima", { ...form.initial, ...from });
    expect([form.initial?.currency, brings({})]).toEqual(["JPY", { currency: "USD" }]);
    // A typed rate, or a currency other than the initial one, makes the choice bring nothing.
    // Otherwise 80 typed as yen would silently turn into 80 dollars.
    expect([brings({ rate: "80" }), brings({ currency: "EUR" })]).toEqual([{}, {}]);
    // The timer's own trip, lima, decides here, although peru is the trip shown.
    expect(enterTime({ ...forms, records }, { timer }).initial?.currency).toBe("USD");
  });

  it("is changed as long as it is open, and corrected beside itself afterwards", () => {
    const edit = enterTime(forms, { entry });
    // 61 seconds are shown as 1.02 minutes, which would be 61.2 seconds again, and must still be
    // sent as 61. KWD has three decimals, so 12125 is shown as 12.125.
    expect(edit.initial).toMatchObject({ minutes: "1.02", rate: "12.125", cost: "" });
    expect(sent(edit)).toMatchObject({ id: "e", duration_seconds: 61, rate_minor: 12_125 });
    // Either sign is enough to settle an entry: the status billed, or a fee_id while the status is
    // still logged.
    for (const settled of [
      { ...entry, status: "billed" },
      { ...entry, fee_id: "fee" },
    ]) {
      const correction = enterTime(forms, { entry: settled });
      expect(correction.fields[0]).toMatchObject({ key: "correction_reason", required: true });
      const values = sent(correction, { correction_reason: "Too long" });
      expect(values).toMatchObject({
        correction_of: "e",
        correction_reason: "Too long",
        classification: "nonbillable",
      });
      // With the id, the settled entry itself would be overwritten. Without it the correction is
      // an entry of its own that points back through correction_of.
      expect(values).not.toHaveProperty("id");
    }
  });

  it("has a name to be typed anew as long as it is called like its trip or activity", () => {
    const records = { trip: [{ id: "peru", name: "Peru by rail" }] };
    const isMadeUp = (from: Parameters<typeof enterTime>[1], typed: object = {}) => {
      const { fields, initial } = enterTime({ ...forms, records }, from);
      return fields.find(({ key }) => key === "title")?.isMadeUp?.({ ...initial, ...typed });
    };
    const called = (title: string) => ({
      entry: { ...entry, title, trip_id: "peru", activity: "research" },
    });
    // A title counts as made up when it comes from a timer or equals the name of the trip or the
    // activity. It is judged by the current value, so one typed over a timer's title no longer
    // counts.
    for (const from of [{ timer }, called("Peru by rail"), called("research")])
      expect(isMadeUp(from)).toBe(true);
    expect(isMadeUp(called("Call with Ana"))).toBe(false);
    expect(isMadeUp({ timer }, { title: "Peru by rail, seats" })).toBe(false);
  });

  it("takes in a stopped timer, which ran for a second at least", () => {
    const review = enterTime(forms, { timer });
    expect(review.initial).toMatchObject({
      title: "Peru by rail",
      trip_id: "lima",
      date: "2027-06-12",
      minutes: "1.5",
    });
    expect(sent(review)).toMatchObject({ timer_id: "timer", duration_seconds: 90 });
    // A timer stopped in the moment it started counts as one second, and a sixtieth of a minute is
    // shown as 0.02.
    const brief = enterTime(forms, { timer: { ...timer, stopped_at: timer.started_at } });
    expect(brief.initial?.minutes).toBe("0.02");
    // It belongs to the day on which it was stopped, whichever is shown when it is reviewed.
    expect(enterTime({ ...forms, day: "2027-06-20" }, { timer }).initial?.date).toBe("2027-06-12");
  });

  it("shows how long it took", () => {
    expect([3725, 59, 36_000].map(durationText)).toEqual(["1:02:05", "0:00:59", "10:00:00"]);
    // A moment before the start gives 0 and no negative time, even for a timer that has already
    // stopped. A start that is no date gives 0 too, not NaN.
    expect(timerSeconds(timer, Date.parse("2027-06-01T00:00:00Z"))).toBe(0);
    expect(timerSeconds({ ...timer, started_at: "soon" })).toBe(0);
    // An entry without seconds counts by its minutes, 2 × 60 = 120, and without a classification
    // it goes to needs_review. The seconds of the unknown class gift are in none of the sums.
    const older = { id: "o", minutes: 2 };
    expect(secondsByClass([entry, older, { ...entry, classification: "gift" }])).toEqual({
      needs_review: 120,
      hourly_billable: 61,
      fixed_covered: 0,
      nonbillable: 0,
    });
    const waiting = { ...timer, actor: "ada", status: "needs_review" };
    const sheet = timesheet([], [waiting, { ...waiting, actor: "ben" }]);
    // An empty trip id stands for every trip. The timer of ben is left out either way, as the
    // sheet belongs to ada.
    expect([stoppedTimers(sheet, ""), stoppedTimers(sheet, "peru")]).toEqual([[waiting], []]);
  });
});

describe("a week of hours", () => {
  const monday = "2026-12-14";
  // The bar in the trip id has to survive the way into the cells and back: the rows below are
  // expected with a|b in one piece.
  const entry = {
    id: "e",
    actor: "ada",
    trip_id: "a|b",
    activity: "planning",
    date: monday,
    title: "Call",
    status: "logged",
    classification: "hourly_billable",
    currency: "EUR",
    rate_minor: 9500,
    duration_seconds: 1000,
  };
  const work = { trip_id: "a|b", activity: "planning" };
  // A map keeps the order in which its keys were first set, and so the order of typing. A second
  // edit of the same cell would replace the first one in its place.
  const edited = (...edits: HoursEdit[]) => new Map(edits.map((edit) => [cellKey(edit, edit.date), edit]));

  // Weeks begin on Monday: Sunday the 20th still belongs to the 14th, and New Year's Day to a week
  // that starts in the old year. An empty day gives no days at all, hence undefined at both ends.
  it.each([
    ["2026-12-20", monday, "2026-12-20"],
    ["2026-12-21", "2026-12-21", "2026-12-27"],
    ["2027-01-01", "2026-12-28", "2027-01-03"],
    ["", undefined, undefined],
  ])("of %j goes from %s to %s", (day, first, last) => {
    expect([weekDays(day)[0], weekDays(day)[6]]).toEqual([first, last]);
  });

  it("has a row for each kind of work, also that of the week before", () => {
    // The two booking entries of the week before must make one row. The planning entry of Sunday
    // the 13th adds none, since this week has that row already, and neither does the work of ben.
    const before = { ...entry, id: "b", date: "2026-12-07", activity: "booking" };
    const sheet = timesheet([
      entry,
      before,
      { ...before, id: "c" },
      { ...entry, id: "d", date: "2026-12-13" },
      { ...entry, actor: "ben", trip_id: "x" },
    ]);
    const rows = weekWorks(weekCells(sheet, weekDays(monday)), []);
    expect(rows).toEqual([work]);
    const missing = lastWeeksWork(sheet, monday, rows);
    expect(missing).toEqual([{ trip_id: "a|b", activity: "booking" }]);
    // Once the missing rows are shown, asking again finds nothing, so no row can be added twice.
    expect(lastWeeksWork(sheet, monday, [...rows, ...missing])).toEqual([]);
  });

  // Hours are the seconds divided by 3600, unrounded: 1000 gives 0.2777777777777778. Two entries
  // add up, 1000 + 800 = 1800 or 0.5, but lock the cell, because a new total wouldn't say which of
  // them to change. A billed entry or one with a fee locks it as well.
  it.each([
    [[], "", false],
    [[entry], "0.2777777777777778", false],
    [[{ ...entry, duration_seconds: 5400 }], "1.5", false],
    [[entry, { ...entry, duration_seconds: 800 }], "0.5", true],
    [[{ ...entry, status: "billed", duration_seconds: 3600 }], "1", true],
    [[{ ...entry, fee_id: "fee", duration_seconds: 3600 }], "1", true],
  ])("shows the hours of %j, and locks what one number can't stand for", (entries, hours, locked) => {
    const days = weekDays(monday);
    expect(weekRow(work, days, weekCells(timesheet(entries), days))[0]).toMatchObject({ hours, locked });
  });

  it("is saved with the terms of its entries, in the order of typing", () => {
    const cells = weekCells(timesheet([entry]), weekDays(monday));
    const added = { trip_id: "lima", activity: "booking", date: "2026-12-15", hours: "0.01" };
    // The later day is typed first and has to come first. 0.01 hours are 36 seconds and 1.25 are
    // 4500. The cell without an entry gets its activity as title and the currency passed in, while
    // the other keeps its id, title, EUR and rate.
    const batch = weekBatch(edited(added, { ...work, date: monday, hours: "1.25" }), cells, "USD");
    expect(batch).toEqual([
      {
        title: "booking",
        trip_id: "lima",
        activity: "booking",
        date: "2026-12-15",
        duration_seconds: 36,
        classification: "needs_review",
        currency: "USD",
        rate_minor: null,
        internal_rate_minor: null,
        notes: "",
      },
      {
        id: "e",
        title: "Call",
        ...work,
        date: monday,
        duration_seconds: 4500,
        classification: "hourly_billable",
        currency: "EUR",
        rate_minor: 9500,
        internal_rate_minor: null,
        notes: "",
      },
    ]);
    expect(isBatchReady(batch)).toBe(true);
    // One bad edit next to a good one holds up the whole batch, so a week isn't saved in part.
    for (const wrong of [{ hours: "" }, { hours: "-1" }, { trip_id: "" }]) {
      expect(isBatchReady(weekBatch(edited(added, { ...added, date: monday, ...wrong }), cells, "USD"))).toBe(
        false,
      );
    }
  });

  it("keeps the seconds of an entry whose rounded hours are typed again", () => {
    const cells = weekCells(timesheet([entry]), weekDays(monday));
    const secondsOf = (hours: string) =>
      weekBatch(edited({ ...work, date: monday, hours }), cells, "USD")[0]?.duration_seconds;
    // 1000 seconds round to 0.28 hours. Typing 0.28 again must not make 1008 of them, whereas 0.29
    // is a real change: 0.29 × 3600 = 1044.
    expect(["0.28", "0.29"].map(secondsOf)).toEqual([1000, 1044]);
  });

  it("lets typed hours go along with the row that they were typed into, but over no others", () => {
    const cells = weekCells(timesheet([entry]), weekDays(monday));
    // Two rows for the same work share one row of cells, and what is typed there belongs to the
    // first of them.
    const rows = ["first", "second"].map((key) => ({ key, trip_id: "lima", activity: "planning" }));
    const [shown = work] = weekWorks(cells, rows).slice(-1);
    let typed = [monday, "2026-12-15"].map((date) => ({ ...shown, date, hours: "3", saved: "" }));
    // Moving the second row takes nothing along. On the way to a|b, Monday's hours stay in cusco,
    // since a saved entry fills that cell, while Tuesday's go on. When the first row returns to
    // lima, the hours left behind follow it again.
    for (const [key, trip_id, trips] of [
      ["second", "cusco", ["lima", "lima"]],
      ["first", "cusco", ["cusco", "cusco"]],
      ["first", "a|b", ["cusco", "a|b"]],
      ["first", "lima", ["lima", "lima"]],
    ] as const) {
      typed = movedHours(typed, [{ key, trip_id, activity: "planning" }], cells);
      expect(typed.map((hours) => hours.trip_id)).toEqual(trips);
    }
  });

  it("swaps the hours of two rows that change places one after the other", () => {
    const row = (key: string, trip_id: string) => ({ key, trip_id, activity: "booking" });
    let typed: ReturnType<typeof movedHours> = ["lima", "cusco"].map((trip_id) => {
      return { trip_id, activity: "booking", row: `of ${trip_id}`, date: monday, hours: "1", saved: "" };
    });
    // After the first round both rows say cusco, and only the second frees lima. Each row's hours
    // have to end up where their own row went, without merging on the way.
    for (const second of ["cusco", "lima"]) {
      typed = movedHours(typed, [row("of lima", "cusco"), row("of cusco", second)], new Map());
    }
    expect(typed.map(({ trip_id }) => trip_id)).toEqual(["cusco", "lima"]);
    // What was left behind doesn't jump to a place that was free already when another row is added.
    const before = [row("of lima", "rome")];
    const left = typed.slice(0, 1);
    // The last argument holds the rows as they were before. The row of these hours was in rome
    // then and still is, so nothing has moved and they stay in cusco.
    expect(movedHours(left, [...before, row("new", "lima")], new Map(), before)).toEqual(left);
  });

  it("gives typed hours back at a later visit, but for those that would undo or hold up what is saved", () => {
    // The field saved holds the hours that the cell showed when typing began. Comparing it with
    // the cell of today tells whether the entry was changed since.
    const at = (date: string, hours: string, saved: string) => ({ ...work, date, hours, saved });
    const tuesday = at("2026-12-15", "2", "");
    const cells = weekCells(
      timesheet([entry, { ...entry, date: "2026-12-16", duration_seconds: 5400 }]),
      weekDays(monday),
    );
    // The third has been saved since, though its answer got lost; the last was typed by mistake, and emptied again.
    const typed = [
      at(monday, "1", "0.2777777777777778"),
      tuesday,
      at("2026-12-16", "1.5", ""),
      at("2026-12-17", "", ""),
    ];
    // Monday still shows 0.2777777777777778 and Tuesday is still empty, so both are given back.
    expect(unsavedHours(typed, cells)).toEqual([typed[0], tuesday]);
  });

  it("leaves alone what was billed since the hours were typed", () => {
    // The hours typed are fine in themselves. It is the locked cell that stops the batch, as
    // saving would change an entry that was billed.
    const billed = weekCells(timesheet([{ ...entry, status: "billed" }]), weekDays(monday));
    expect(isBatchReady(weekBatch(edited({ ...work, date: monday, hours: "2" }), billed, "USD"))).toBe(false);
  });

  it("isn't held up by an emptied cell once its entry was moved to another day", () => {
    const cells = weekCells(timesheet([entry]), weekDays(monday));
    const moved = weekCells(timesheet([{ ...entry, date: "2026-12-15" }]), weekDays(monday));
    const friday = { ...work, date: "2026-12-18", hours: "1" };
    const edits = edited({ ...work, date: monday, hours: "" }, friday);
    // The edits were typed over cells, and the last argument is the week as it is now. While
    // Monday still has its entry, the emptied cell holds up Friday's hour; once the entry lies on
    // the 15th, it no longer does.
    const isReady = (latest: typeof cells) => isBatchReady(weekBatch(edits, cells, "USD", latest));
    expect([cells, moved].map(isReady)).toEqual([false, true]);
  });
});
