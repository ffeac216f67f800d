/*
 * Fills the Peru trip with time entries, a bill, a timer, decisions and two saved travel packs.
 * Most of it goes through runTravelAction; the older entry and the timer are added as rows
 * directly. Later steps use ids and digests taken from earlier ones, so the order of the calls
 * matters: an entry must exist before it is billed or corrected, and a decision before it is
 * superseded.
 */
import { sha256 } from "@main/util/digest";
import type { OperationAction } from "@shared/records/zol-operations";
import { billingReviewText, timeBillingPreview } from "@shared/travel/time-billing";
import { flatten } from "../../money/scope";
import { runTravelAction } from "../../money/travel-actions";
import { packSourceOf } from "../../money/travel-pack";
import { addRow, changeRow, findRow, referenceTo, rowsOf } from "../../records/records";
import { ACCOUNT, type Workspace } from "../../service";
import { day } from "../days";

const trip_id = "trip-peru";

/** Time in each class, decisions in each state, and a travel pack of which one version is out of date. */
export function seedPeruWork(workspace: Workspace): void {
  const reference = referenceTo(workspace, "trip", trip_id);
  const act = (action: OperationAction, values: Record<string, unknown>) =>
    runTravelAction(workspace, reference, action, values);

  // Saves one entry and returns its id. Only "hourly_billable" gets a rate, 9500 in minor units,
  // which matches the trip's hourly rate of 95; extra values come last and can override any
  // default.
  function save(title: string, classification: string, seconds: number, values: object = {}): string {
    act("save-time", {
      title,
      trip_id,
      date: day(0),
      activity: "planning",
      classification,
      currency: "EUR",
      duration_seconds: seconds,
      rate_minor: classification === "hourly_billable" ? 9500 : null,
      internal_rate_minor: 4000,
      notes: "",
      ...values,
    });
    // Takes the last row as the one just saved, which holds only while rowsOf lists new rows at
    // the end.
    return rowsOf(workspace, "time_entry").at(-1)!.id;
  }
  save("Call with Ana", "needs_review", 1530);
  // 3725 seconds are 62 minutes and 5 seconds, and the 1501 below are 25 minutes and 1 second, so
  // neither falls on a full quarter of an hour.
  save("Comparing trains", "hourly_billable", 3725, { activity: "research" });
  save("Changing the walk", "hourly_billable", 1501, { activity: "booking" });
  save("Route through the valley", "fixed_covered", 7200);
  const wrong = save("Filing", "nonbillable", 900, { activity: "admin" });
  const billed = save("First ideas", "hourly_billable", 5400, { date: day(-7) });

  // The digest sent with the bill is made from this preview, so the entry and the 15 minutes must
  // be the same here, in the text and in rounding_minutes. The 5400 seconds are exactly six
  // quarters of an hour.
  const preview = timeBillingPreview([flatten(workspace, findRow(workspace, "time_entry", billed)!)], 15)!;
  act("bill-time", {
    entry_ids: [billed],
    rounding_minutes: 15,
    review_digest: sha256(billingReviewText(preview, 15)),
    description: "First ideas",
    payer: "Rivera family",
    payee: "Example Travel",
    source: "Terms of service",
  });
  // Points at the entry of 900 seconds and states 1200 instead, as a new entry beside the old one.
  const correction = { correction_of: wrong, correction_reason: "It took longer", activity: "admin" };
  save("Filing", "nonbillable", 1200, correction);
  // Overrides a copy of the filing entry: the length stands in minutes, 45, and duration_seconds
  // is set to null.
  const older = { title: "Notes from last year", activity: "research", minutes: 45, rate_minor: null };
  const { values } = findRow(workspace, "time_entry", wrong)!;
  addRow(
    workspace,
    "time_entry",
    { ...values, ...older, date: day(-1), duration_seconds: null },
    "time-older",
  );
  // The session ran from 09:00:00 to 09:47:12, which is 2832 seconds, and waits for review.
  const timer = { actor: ACCOUNT.id, trip_id, name: "Peru by rail", activity: "booking" };
  addRow(
    workspace,
    "time_session",
    {
      ...timer,
      status: "needs_review",
      started_at: `${day(-1)}T09:00:00.000Z`,
      stopped_at: `${day(-1)}T09:47:12.000Z`,
    },
    "timer-peru",
  );

  const decide = (question: string, values: object = {}) =>
    act("save-decision", {
      question,
      status: "decided",
      choice: "",
      decision_maker: "Ana Rivera",
      alternatives: "",
      rationale: "",
      source: "Call with Ana",
      ...values,
    });
  decide("Which train?", { choice: "The early one", alternatives: "The one with a dining car" });
  // Read between the two saves, while the first decision is still the last row; after the second
  // save this would find the wrong one.
  const supersedes_id = rowsOf(workspace, "travel_decision").at(-1)!.id;
  decide("Which train?", { choice: "The one at eight", rationale: "Mia sleeps longer", supersedes_id });
  decide("Do they need a guide in Lima?", { status: "open", decision_maker: "" });

  // Reads the source anew on each call, so the digest fits the records of that moment. It selects
  // all items and documents but at most one contact.
  const savePack = (name: string) => {
    const { digest, items, contacts, documents } = packSourceOf(
      workspace,
      findRow(workspace, "trip", trip_id)!,
    );
    const ticket = { kind: "ticket", reviewed_for_traveler: true };
    act("save-travel-pack", {
      name,
      source_digest: digest,
      selection: {
        item_ids: items.map(({ id }) => id),
        contact_ids: contacts.slice(0, 1).map(({ id }) => id),
        documents: documents.map(({ id }) => ({ id, ...ticket })),
        practical_information: "Bring a warm coat: the nights are cold.",
      },
    });
  };
  savePack("First look");
  // Changes a traveler between the two saves, so that the first pack rests on older data than the
  // second. Travel records give Ana no phone until here.
  changeRow(workspace, findRow(workspace, "traveler", "traveler-ana")!, { phone: "+351 555 0199" });
  savePack("For the family");
}
