/*
 * Plays out the life of one trip plan through the same kind of actions a user would trigger,
 * rather than storing a finished plan. Small helpers wrap runTripAction: propose fills an open
 * draft, approve turns that draft into an order and a version, and work then acts on the tasks of
 * that order. Nearly every step reads the stored plan and rows again, so the calls depend on their
 * order. At the end there are three approved rounds, one cancelled draft and one draft still open,
 * besides contract events and fees.
 */
import type { OperationAction } from "@shared/records/zol-operations";
import { changeRow, findRow, revisionOf } from "../../records/records";
import type { Workspace } from "../../service";
import { approvalDigest, observedItems, openDraft, readPlan, storePlan } from "../../trips/plan";
import { runTripAction } from "../../trips/trip-operations";
import { setupRevision } from "../../trips/trip-state";
import { day } from "../days";

/**
 * Takes an offset in days and gives nine o'clock UTC on that day, so that all moments move along
 * with day().
 */
const at = (offset: number) => `${day(offset)}T09:00:00.000Z`;

/** Works the plan as its users do, so that all of it fits together. */
export function seedPeruPlan(workspace: Workspace): void {
  // The trip, its legs and its bookings must be stored before this runs: the lookups below assert
  // that a row exists and do not check it.
  const tripId = "trip-peru";
  // A function and not a value, because each action may store a new plan and a copy kept from
  // before would be stale.
  const plan = () => readPlan(workspace, tripId);
  const act = (action: OperationAction, values: Record<string, unknown>) =>
    runTripAction(workspace, findRow(workspace, "trip", tripId)!, action, values);
  const booking = (id: string) => findRow(workspace, "trip_item", id)!;

  /** Proposes the items as they are, or at another time. */
  function propose(reason: string, [from, to]: [from: number, to: number], items: string[], time?: string) {
    // One reason and one work window are shared by all items of a call, while each item is sent as
    // an action of its own.
    const work = { reason, workStart: day(from), workEnd: day(to) };
    for (const itemId of items) {
      const { service_date: date, time: planned } = booking(itemId).values;
      // Without a time the booking keeps the one in its row. With "09:30" for item-walk, whose row
      // says "07:00", the proposal asks for 09:30.
      act("propose", { ...work, itemId, date, time: time ?? planned });
    }
  }
  /** The approval itself lies some days back. */
  function approve(note: string, offset: number) {
    // Needs an open draft, so a proposal has to come first; without one, reading draft.id throws.
    const draft = openDraft(plan())!;
    act("approve", {
      orderId: draft.id,
      reviewDigest: approvalDigest(workspace, plan(), tripId, draft),
      note,
    });
    // Read again after the action, since the new order and version are expected at the end of the
    // stored lists.
    const approved = plan();
    const [order, version] = [approved.orders.at(-1)!, approved.versions.at(-1)!];
    // The order and the version each carry an approval, so both are moved back. With offset -28
    // both say nine o'clock UTC 28 days ago, as does the creation of the version.
    for (const each of [order, version]) each.approval!.at = at(offset);
    version.createdAt = at(offset);
    storePlan(workspace, tripId, approved);
  }
  /** An action on the latest task of the booking. */
  function work(itemId: string, action: OperationAction, values: Record<string, unknown> = {}) {
    // An item can have tasks in several orders, as item-walk is proposed in two rounds; searching
    // from the end finds the latest. An item without a task makes this throw.
    const order = plan().orders.findLast(({ tasks }) => tasks.some((task) => task.itemId === itemId))!;
    const taskId = order.tasks.find((task) => task.itemId === itemId)!.id;
    // Taken from the row at the moment of each call, so that sending, evidence and acceptance each
    // name the revision that holds just then.
    const bookingRevision = revisionOf(booking(itemId));
    act(action, { orderId: order.id, taskId, bookingRevision, ...values });
  }
  const send = (itemId: string, outcome = "sent") =>
    work(itemId, "delivery", { outcome, reference: "By e-mail to the front desk" });
  // Repeats the date and time that the booking has now, so the evidence agrees with the row when
  // it is given. The attached file must already be stored under this id.
  const confirm = (itemId: string, action: "evidence" | "confirm") => {
    const { service_date: date, time } = booking(itemId).values;
    work(itemId, action, { date, time, reference: "No. 4711", attachmentIds: ["file-confirmation"] });
  };

  const first = { number: 0, kind: "observed" as const, createdAt: at(-35) };
  // The starting point must be stored before the first proposal. Its items are observed from the
  // plan as it was before this route and planning were added.
  storePlan(workspace, tripId, {
    ...plan(),
    versions: [{ ...first, items: observedItems(workspace, plan(), tripId) }],
    route: ["leg-cusco", "leg-lima"],
    planning: {
      "item-lodge": {
        name: "Valley Lodge",
        kind: "lodging",
        endDate: day(27),
        description: "Three rooms around a garden, with breakfast.",
        notes: "Ask for the rooms by the river.",
      },
    },
  });

  // Version 1 is carried out.
  propose("The two things that sell out first", [-30, -20], ["item-lodge", "item-boat"]);
  approve("Agreed on the phone.", -28);
  // Both bookings go the whole way in this order: request sent, evidence given, evidence accepted.
  for (const itemId of ["item-lodge", "item-boat"]) {
    send(itemId);
    confirm(itemId, "evidence");
    work(itemId, "accept");
  }

  // Version 2 has a booking in every state.
  const rest = ["item-rail", "item-walk", "item-flight", "item-harbour", "item-hotel", "item-museum"];
  // Of these six, item-walk gets no further action in this round, so its task stays as the
  // approval left it.
  propose("Everything else", [-18, 6], rest);
  approve("Agreed by e-mail.", -17);
  send("item-rail");
  work("item-rail", "log-activity", { kind: "call", note: "They answer tomorrow." });
  send("item-flight", "failed");
  send("item-harbour", "uncertain");
  // Goes straight to "confirm" with no request sent before it, unlike the museum below, which is
  // sent and then only gets evidence.
  confirm("item-hotel", "confirm");
  send("item-museum");
  confirm("item-museum", "evidence");
  // Must follow the evidence, which copied the time of the row, "10:00". Now the row says "14:00"
  // and the two differ; changed earlier, both would say the same.
  changeRow(workspace, booking("item-museum"), { time: "14:00" });

  // Version 3 takes a walk to another hour, and a boat out of the plan.
  propose("A later start, and no boat", [-4, 10], ["item-walk"], "09:30");
  // Comes before the approval, so that one approval covers both the later walk and the removed
  // boat.
  act("remove-item", { itemId: "item-boat" });
  approve("", -3);

  propose("Earlier dinner", [-3, -2], ["item-harbour"], "18:00");
  // The draft is looked up after the proposal, because its id is known only from the stored plan.
  act("cancel", { orderId: openDraft(plan())!.id });

  // And there is a draft of version 4.
  propose("One more evening in Cusco", [0, 8], ["item-rail"], "08:10");
  act("remove-item", { itemId: "item-museum" });
  const cooking = { name: "Cooking with Rosa", kind: "experience", legId: "leg-cusco" };
  act("add-item", { ...cooking, date: day(22), time: "", description: "From the market to the table." });

  const event = { method: "email", link: "", note: "", attachments: [] };
  // Sent 32 days ago and signed 30 days ago, so the contract precedes the first approval, 28 days
  // ago.
  act("record-contract", { ...event, kind: "sent", occurredAt: at(-32) });
  const copy = { attachmentIds: ["file-confirmation"], occurredAt: at(-30) };
  act("record-contract", { ...event, ...copy, kind: "signed", note: "Signed by Ana." });

  // Computes the revision anew for each save, since the save before it may have changed the setup.
  // The extra values come last and can replace removeId and reason.
  const saveFee = (fee: object | null, values: object = {}) =>
    act("save-fee", {
      setupRevision: setupRevision(workspace, plan(), tripId),
      fee,
      removeId: null,
      reason: "",
      ...values,
    });
  // Number 1 is due 25 days ago; any other number gets the second label and falls due in 10 days.
  const part = (number: number, amount: string) => ({
    key: `installment-peru-${number}`,
    label: number === 1 ? "On signing" : "Before departure",
    amount,
    due: day(number === 1 ? -25 : 10),
  });
  const fee = {
    key: "fee-peru",
    description: "Planning fee",
    kind: "planning",
    basis: "fixed",
    amount: "900",
    rate: "",
    useDefault: false,
    estimatedHours: "",
    notes: "",
    installments: [part(1, "450"), part(2, "450")],
  };
  const hourly = { ...fee, basis: "hourly", amount: "", installments: [] };
  // Saved twice under the same key: first 800 in one part, then 900 in two parts of 450, with a
  // reason for the change. The parts add up to the amount each time.
  saveFee({ ...fee, amount: "800", installments: [part(1, "800")] });
  saveFee(fee, { reason: "Two more cities" });
  saveFee({ ...hourly, key: "fee-peru-hours", description: "Help on the way", useDefault: true });
  saveFee({ ...hourly, key: "fee-peru-visa", description: "Visa service", rate: "60" });
  // Removes the fee saved just above by its key, so it can only come after it; fee is null because
  // nothing is saved.
  saveFee(null, { removeId: "fee-peru-visa", reason: "No visa is needed" });
}
