/*
 * Runs named actions on trips, money, briefs and the blueprint against connected records and
 * checks the state they leave. Each test connects for itself, two of them with a named profile,
 * and openOperations then gives a pair: act sends one action, state reads the present result.
 * Later actions need ids, revisions or digests that earlier ones produced, so the order of steps
 * within a test matters. Refusals are checked as well, with the code conflict for input that is
 * out of date and invalid for input that does not fit.
 */
import { sha256 } from "@main/util/digest";
import type { TripOperationState } from "@shared/records/zol-operations";
import { advisorWorkRows } from "@shared/travel/trip-presentation";
import { connectRecords, openOperations } from "@test/support/hosted-records";
import { expect, test } from "vitest";

test("A trip goes from its first idea to a verified booking", async () => {
  const connected = await connectRecords();
  const { service, records, model } = connected;
  const { modelDigest, blueprint } = model;
  // Besides stopping early with a clear message, this check narrows the type, so that the four
  // fields below can be read from a ready blueprint.
  if (blueprint?.status !== "ready") throw new Error("no blueprint");
  const { key, version, digest, revision } = blueprint;
  // The key is local to this one request: the person's legs and the idea's leg both name "leg",
  // which lets rows refer to each other before any record has an id.
  const leg = {
    key: "leg",
    destinationId: "place-naples",
    start: "2030-05-01",
    end: "2030-05-08",
    notes: "",
  };
  // The single installment of 200 covers the whole fixed amount of 200, so changing one of them
  // means changing the other.
  const fee = {
    key: "fee",
    description: "Planning",
    kind: "planning",
    basis: "fixed" as const,
    amount: "200",
    rate: "",
    useDefault: false,
    estimatedHours: "",
    notes: "",
    installments: [{ key: "payment", label: "All of it", amount: "200", due: "2030-04-01" }],
  };
  // With existingId null there is no record to reuse, and the scope "selected" goes together with
  // the list of leg keys. The clientId has to be the client for whom the trip is created below.
  const person = {
    key: "person",
    existingId: null,
    name: "Vera Novak",
    email: "vera@example.com",
    phone: "",
    role: "lead",
    involvement: "traveling",
    start: "",
    end: "",
    notes: "",
    scope: "selected" as const,
    legs: ["leg"],
    addToClient: true,
    clientRole: "parent",
    clientId: "client-okafor",
  };
  const idea = {
    key: "idea",
    name: "Boat trip",
    kind: "experience",
    leg: "leg",
    date: "2030-05-03",
    time: "10:00",
  };
  const { record } = await records.createFlow("ws", {
    requestId: "flow-1",
    entity: "trip",
    modelDigest,
    values: { name: "Spring", client_id: "client-okafor", start_date: "2030-05-01", end_date: "2030-05-08" },
    flowId: "trip",
    blueprint: { key, version, digest, revision },
    related: {},
    operations: { route: [leg], fees: [fee], people: [person], itinerary: [idea] },
  });
  // The request names the trip only "Spring", so this part of the title has to come from the
  // client.
  expect(record.title).toContain("Okafor");

  const { state, act } = await openOperations(connected, "trip", record.reference);
  const [draft] = state().data.orders;
  // The idea does not count as approved yet: it waits as one "add" change in a draft that still
  // has number 0.
  expect(draft).toMatchObject({
    status: "draft",
    number: 0,
    changes: [{ title: "Boat trip", operation: "add" }],
  });

  // The digest read from the draft goes back with the approval, which ties the approval to the
  // content that was read.
  const { data } = await act("approve", {
    orderId: draft!.id,
    reviewDigest: draft!.approvalDigest,
    note: "",
  });
  const [approved] = data.orders;
  // Approval makes version 1 current and turns the one change into one task, which the next steps
  // work on.
  expect([data.current, approved?.status, approved?.tasks.length]).toEqual([1, "approved", 1]);
  const task = { orderId: draft!.id, taskId: approved!.tasks[0]!.id };
  await act("delivery", { ...task, outcome: "sent", reference: "By e-mail" });
  const confirmation = { ...task, date: "2030-05-03", time: "10:00", reference: "No. 12" };
  // Only the time is wrong here, 11:00 against the planned 10:00, while the booking revision is
  // the present one. The same call with 10:00 succeeds right after, so the refusal is due to the
  // time.
  const late = act("evidence", {
    ...confirmation,
    time: "11:00",
    bookingRevision: state().observed.items[0]!.revision,
  });
  await expect(late).rejects.toMatchObject({ code: "invalid", definitive: true });
  await act("evidence", { ...confirmation, bookingRevision: state().observed.items[0]!.revision });
  const [booking] = state().observed.items;
  expect(booking).toMatchObject({ title: "Boat trip", status: "confirmed" });
  // The binding leads from the change in the order to the booking that fulfils it, so both ids
  // have to match exactly.
  expect(state().data.orders[0]!.bindings).toEqual({ [draft!.changes[0]!.id]: booking!.id });

  // This write goes past act and gives the booking a new revision. The evidence was recorded for
  // the former one, so accepting the task is now a conflict.
  await service.record("trip_item", booking!.id, { time: "12:00" });
  await expect(act("accept", task)).rejects.toMatchObject({ code: "conflict" });
  // Operations are opened once more to read the revision that the direct write produced; the
  // evidence is then given again for it, and accept goes through.
  const [moved] = (await openOperations(connected, "trip", record.reference)).state().observed.items;
  await act("evidence", { ...confirmation, bookingRevision: moved!.revision });
  expect((await act("accept", task)).data.orders[0]!.status).toBe("implemented");

  await service.record("trip_item", state().observed.items[0]!.id, { status: "cancelled" });
  // The call goes to the records directly, because the test has to choose the revision itself: "1"
  // is behind after all the steps above, and the answer must be a conflict.
  const stale = records.operation("ws", {
    kind: "trip",
    reference: record.reference,
    requestId: "stale",
    modelDigest,
    revision: "1",
    action: "start-draft",
    values: {},
  });
  await expect(stale).rejects.toMatchObject({ code: "conflict" });
});

test("A payment is recorded, applied to its charge and counted", async () => {
  const connected = await connectRecords();
  const { state, act } = await openOperations(
    connected,
    "travel-operations",
    connected.service.reference("trip", "trip-japan"),
  );
  // Kept as a function so that each use reads the state after the latest act, not a copy from
  // before it.
  const operations = () => state().data.operations;
  const amount = { amount_minor: 80_000, currency: "EUR" };
  const terms = {
    kind: "client_receipt",
    date: "2026-03-01",
    status: "confirmed",
    method: "Bank transfer",
    method_id: null,
  };
  const parties = { client_id: "client-rivera", trip_id: "trip-japan", payer: "Rivera", payee: "Agency" };
  await act("record-payment", {
    name: "Deposit",
    ...amount,
    ...terms,
    ...parties,
    source: "Bank",
    external_reference: "1",
  });
  const [payment] = operations().records.money_transaction!;
  // The allocation uses up the full 80,000 of the payment, which leaves nothing unapplied.
  const allocation = {
    transaction_id: payment!.id,
    obligation_id: "charge-ryokan",
    amount_minor: 80_000,
    invoice_id: null,
  };
  await act("allocate-payment", allocation);
  // The charge is 180,000: 80,000 paid leaves 100,000 remaining. The receipt has 80,000 - 80,000 =
  // 0 unapplied, yet the client funds held stay at 80,000, since applying money to a charge does
  // not pay it out.
  expect(operations().money).toMatchObject({
    obligations: [{ id: "charge-ryokan", paid_minor: 80_000, remaining_minor: 100_000 }],
    receipts: [{ unapplied_minor: 0 }],
    summaries: [{ currency: "EUR", travel_cost_minor: 180_000, client_funds_held_minor: 80_000 }],
  });
  await act("reverse-payment", {
    transaction_id: payment!.id,
    reason: "Bounced",
    external_reference: "2",
    date: "2026-03-02",
  });
  // Reversing the payment also undoes its allocation: the charge is back at 0 paid, and the
  // payment is listed by its id as reversed.
  expect(operations().money).toMatchObject({ obligations: [{ paid_minor: 0 }], reversed_ids: [payment!.id] });
});

test("The booked trip has something of everything, and its sums are right in each currency", async () => {
  const connected = await connectRecords({ profile: "travel-booked" });
  const reference = connected.service.reference("trip", "trip-peru");
  const trip = (await openOperations(connected, "trip", reference)).state();
  const rows = advisorWorkRows(trip as TripOperationState);
  const actions = ["cancel", "done", "followUp", "recheck", "reconcile", "request", "verify"];
  // The set drops repeated actions and the sort makes the order of the rows irrelevant, so this
  // checks only which kinds of work occur.
  expect([...new Set(rows.map(({ action }) => action))].sort()).toEqual(actions);
  expect(trip.data.orders.map(({ status }) => status)).toEqual([
    "implemented",
    "approved",
    "approved",
    "cancelled",
    "draft",
  ]);

  const { state, act } = await openOperations(connected, "travel-operations", reference);
  const { records, money } = state().data.operations;
  // Other statuses, repeats and any order are accepted here; each of the five has to occur at
  // least once.
  expect(money.invoices.map(({ status }) => status)).toEqual(
    expect.arrayContaining(["draft", "issued", "partially_paid", "paid", "overdue"]),
  );
  expect(money.exceptions).toHaveLength(1);
  // Zeros shared by the yen and dinar rows. They are spread first, so a figure written after them,
  // such as the supplier due in dinars, replaces its zero.
  const sums = {
    supplier_due_minor: 0,
    commissions_minor: 0,
    client_funds_held_minor: 0,
    unapplied_minor: 0,
  };
  // Currencies are never added together, and their order counts. In EUR the 30,000 paid out lowers
  // both the supplier due, to 115,050, and the funds held, to 125,000. It does not touch the
  // unapplied sum, which is 60,000 - 48,345 + 100,000 - 5,000 = 106,655.
  expect(money.summaries).toEqual([
    {
      currency: "EUR",
      travel_cost_minor: 145_050,
      agency_fees_minor: 90_000 + 14_250,
      commissions_minor: 14_505,
      supplier_due_minor: 145_050 - 30_000,
      client_funds_held_minor: 60_000 + 100_000 - 30_000 - 5000,
      unapplied_minor: 60_000 - 48_345 + 100_000 - 5000,
    },
    { ...sums, currency: "JPY", travel_cost_minor: 80_000, agency_fees_minor: 0 },
    { ...sums, currency: "KWD", travel_cost_minor: 61_250, agency_fees_minor: 0, supplier_due_minor: 61_250 },
  ]);
  const pending = records.money_transaction!.find(({ status }) => status === "pending")!;
  await act("confirm-payment", { transaction_id: pending.id, source: "Bank", external_reference: "R-9" });
  // Skips EUR and JPY, relying on the order checked above. Both dinar figures rise from 0 to
  // 20,125, because the payment counts once it is confirmed and is not applied to a charge.
  const [, , dinars] = state().data.operations.money.summaries;
  expect(dinars).toMatchObject({ client_funds_held_minor: 20_125, unapplied_minor: 20_125 });
});

test("Fees, contract and route of a trip can be changed, and nothing linked gets lost", async () => {
  const connected = await connectRecords();
  const { service } = connected;
  const { state, act } = await openOperations(connected, "trip", service.reference("trip", "trip-japan"));
  const { setup } = state();
  const [kyoto, tokyo] = setup!.legs.map(({ reference, values }) => ({
    key: reference.recordId,
    destinationId: String(values.destination_id),
    start: String(values.start_date),
    end: String(values.end_date),
    notes: "",
  }));
  // Only Kyoto is listed, so saving this route drops the Tokyo leg.
  const route = { mode: "route", setupRevision: setup!.revision, rows: [kyoto], defaultRate: "90" };
  // Without a resolution for the dropped leg the edit is invalid. It changes nothing, so the same
  // setup revision still works in the next call.
  await expect(act("edit-setup", { ...route, resolutions: {} })).rejects.toMatchObject({ code: "invalid" });
  // A resolution maps the key of the dropped leg to the one that takes over its items; afterwards
  // all three items belong to Kyoto.
  await act("edit-setup", { ...route, resolutions: { [tokyo!.key]: kyoto!.key } });
  expect(state().setup!.legs).toHaveLength(1);
  expect(state().observed.items.map(({ planning }) => planning?.legId)).toEqual(Array(3).fill(kyoto!.key));

  // The revision is read anew, since the route edit has changed the setup. A null fee with a
  // removeId means removal, and the history entry then has null as its after value.
  const removal = {
    setupRevision: state().setup!.revision,
    fee: null,
    removeId: "fee-japan",
    reason: "Waived",
  };
  expect((await act("save-fee", removal)).data.feeHistory).toMatchObject([{ kind: "removed", after: null }]);

  const contentBase64 = Buffer.from("%PDF").toString("base64");
  const event = { method: "email", link: "", note: "", occurredAt: new Date().toISOString() };
  // A signed contract needs at least one attachment; the same event with a file is accepted below.
  const unsigned = act("record-contract", { ...event, kind: "signed", attachments: [] });
  await expect(unsigned).rejects.toMatchObject({ code: "invalid" });
  const attachments = [{ name: "contract.pdf", contentBase64 }];
  const { data } = await act("record-contract", { ...event, kind: "signed", attachments });
  // The request gives a name and content but no type, so the type has to be worked out on receipt.
  expect(data.contractEvents).toMatchObject([{ attachments: [{ mime: "application/pdf" }] }]);
});

test("A draft takes changes and gives them up again", async () => {
  const connected = await connectRecords({ profile: "travel-plan3" });
  const { service, records } = connected;
  const trip = service.reference("trip", "trip-japan");
  const { state, act } = await openOperations(connected, "trip", trip);
  const work = { reason: "Later train", workStart: "", workEnd: "" };
  await act("start-draft", work);
  // The new date is taken from the trip's own end, which keeps the proposal within the trip.
  await act("propose", { ...work, itemId: "item-train", date: state().tripDates!.end, time: "12:00" });
  const { data } = await act("remove-item", { ...work, itemId: "item-dinner" });
  expect(data.orders[1]!.changes.map(({ operation }) => operation)).toEqual(["amend", "remove"]);
  expect(await records.travelPlanSummary("ws", trip)).toMatchObject({
    approvedVersion: 1,
    draft: { changeCount: 2 },
  });
  expect(await records.travelPlanVersion("ws", { reference: trip, version: 1 })).toMatchObject({ number: 1 });

  await act("discard-change", { itemId: "item-dinner" });
  // Id and digest are read after the discard, so the approval covers the order as it stands now,
  // with the train change alone.
  const orderId = state().data.orders[1]!.id;
  const reviewDigest = state().data.orders[1]!.approvalDigest;
  await act("approve", { orderId, reviewDigest, note: "" });
  // The task for the train in the first order is not deleted but points to version 2, which
  // replaced it.
  expect(state().data.orders[0]!.tasks[1]).toMatchObject({
    itemId: "item-train",
    supersededBy: { version: 2 },
  });
  const [task] = state().data.orders[1]!.tasks;
  // The confirmation repeats the date and time that the new task expects, together with the
  // booking's present revision.
  const { date, time } = task!.expected!;
  const bookingRevision = state().observed.items.find(({ id }) => id === "item-train")!.revision;
  const confirmation = { orderId, taskId: task!.id, date, time, bookingRevision, reference: "Held already" };
  await act("confirm", confirmation);
  await act("log-activity", { orderId, taskId: task!.id, kind: "call", note: "All well" });
  await act("attach-evidence", {
    orderId,
    taskId: task!.id,
    reference: "",
    attachmentIds: ["file-confirmation"],
  });
  expect(state().data.orders[1]!.tasks[0]).toMatchObject({ evidence: { source: "existing_confirmation" } });
});

test("Time, decisions and the travel pack of a trip are kept", async () => {
  const connected = await connectRecords();
  const trip = connected.service.reference("trip", "trip-japan");
  const { state, act } = await openOperations(connected, "travel-operations", trip);
  const rows = (table: string) => state().data.operations.records[table]!;
  await act("start-timer", { trip_id: "trip-japan", activity: "research" });
  await act("stop-timer", { timer_id: rows("time_session")[0]!.id });
  const entry = {
    title: "Trains",
    trip_id: "trip-japan",
    date: "2026-03-01",
    activity: "research",
    classification: "needs_review",
    currency: "EUR",
    duration_seconds: 61,
    rate_minor: null,
    internal_rate_minor: null,
    notes: "",
  };
  await act("save-time", { ...entry, timer_id: rows("time_session")[0]!.id });
  await act("save-week", { entries: [entry, { ...entry, date: "2026-03-02" }] });
  // The test hands in three entries, one by save-time and two by save-week; the table holds four
  // in all.
  expect(rows("time_entry")).toHaveLength(4);

  const decision = {
    question: "Which hotel?",
    choice: "",
    decision_maker: "",
    alternatives: "",
    rationale: "",
    source: "",
  };
  await act("save-decision", { ...decision, status: "open" });
  expect(rows("travel_decision")).toMatchObject([{ status: "open" }]);

  // The digest names the state of the trip from which the pack is made, so it is read just before
  // saving and after the decision was added.
  const pack = state().data.operations.pack!;
  const selection = { item_ids: ["item-ryokan"], contact_ids: [], documents: [], practical_information: "" };
  await act("save-travel-pack", { name: "First", source_digest: pack.digest, selection });
  // The pack's content is stored as JSON text and has to be parsed before it can be compared.
  expect(JSON.parse(String(rows("travel_pack")[0]!.content))).toMatchObject({
    items: [{ status: "confirmed" }],
  });

  // The shares have to make up the whole, 3333 + 3333 + 3334 = 10,000 basis points. Of 180,000 the
  // first two are 59,994 each and the last is 60,012, which add up to 180,000 again.
  const shares = [3333, 3333, 3334].map((basis_points, at) => ({
    name: `Part ${at}`,
    due_date: "2026-04-01",
    basis_points,
  }));
  await act("schedule-obligation", { obligation_id: "charge-ryokan", installments: shares });
  expect(rows("money_installment").map(({ amount_minor }) => amount_minor)).toEqual([59_994, 59_994, 60_012]);
  await act("archive-trip", { trip_id: "trip-japan", reason: "Tried out" });
  expect(rows("trip")).toMatchObject([{ archived: true }]);
});

test("Briefs, their defaults and the blueprint are changed by operations too", async () => {
  const connected = await connectRecords();
  const defaults = await openOperations(connected, "defaults");
  // The present templates are spread in first, so that only the one for clients is replaced.
  await defaults.act("save", { templates: { ...defaults.state().data.templates, client: ["Wishes"] } });
  const client = connected.service.reference("client", "client-rivera");
  const brief = await openOperations(connected, "brief", client);
  const { data } = await brief.act("save", { sections: [{ label: "Wishes", text: "A garden" }] });
  expect(data.sections).toEqual([{ label: "Wishes", text: "A garden" }]);

  const { state, act } = await openOperations(connected, "blueprint");
  const { definition } = state().data.blueprint.active!;
  const customizations = { "briefDefaults.trip": ["Only this"] };
  // A review changes nothing in force: it leaves a pending change, whose digest apply must name.
  // The dotted path then shows up as a nested value in the effective blueprint.
  await act("review", { definition, customizations, resolutions: {} });
  const { pending } = state().data.blueprint;
  expect(pending?.changes).toMatchObject([{ path: "briefDefaults.trip" }]);
  await act("apply", { digest: pending!.digest });
  const { blueprint } = await connected.records.model("ws");
  expect(blueprint).toMatchObject({ effective: { briefDefaults: { trip: ["Only this"] } } });
});

test("Hours are billed as they were reviewed, and the charge goes onto an invoice", async () => {
  const connected = await connectRecords();
  const trip = connected.service.reference("trip", "trip-japan");
  const { state, act } = await openOperations(connected, "travel-operations", trip);
  // The reviewed line, with its sums: 5400 seconds are 90 minutes, already a multiple of 15, and
  // 1.5 hours at 9000 make 13,500. The digest below is taken over its JSON text, so the order of
  // the fields matters as much as their values.
  const line = {
    id: "time-research",
    revision: 1,
    trip_id: "trip-japan",
    client_id: "client-rivera",
    raw_seconds: 5400,
    billing_minutes: 90,
    rate_minor: 9000,
    currency: "EUR",
    amount_minor: 13_500,
  };
  const parties = { payer: "Rivera family", payee: "Agency", source: "Terms" };
  const bill = { entry_ids: [line.id], rounding_minutes: 15, description: "Research", ...parties };
  // A digest that does not belong to the reviewed hours is a conflict, and nothing is billed by
  // this call.
  const other = act("bill-time", { ...bill, review_digest: "0".repeat(64) });
  await expect(other).rejects.toMatchObject({ code: "conflict" });
  await act("bill-time", {
    ...bill,
    review_digest: sha256(JSON.stringify({ entries: [line], rounding: 15 })),
  });
  // Takes the last obligation in the list, which is the charge just made; the check on its name
  // and total confirms that.
  const charge = state().data.operations.money.obligations.at(-1)!;
  expect(charge).toMatchObject({ name: "Research", total_minor: 13_500 });

  const lines = [{ obligation_id: charge.id, amount_minor: 13_500 }];
  const terms = { number: "2026-1", client_id: "client-rivera", due_date: null, currency: "EUR" };
  await act("prepare-invoice", { ...terms, lines });
  const invoice = () => state().data.operations.money.invoices[0]!;
  await act("issue-invoice", { invoice_id: invoice().id, date: "2026-03-01", source: "Sent by e-mail" });
  const correction = {
    reason: "Rebate",
    source: "Call",
    date: "2026-03-02",
    amount_minor: -500,
    currency: "EUR",
  };
  await act("record-adjustment", { ...correction, obligation_id: charge.id, invoice_id: invoice().id });
  // The adjustment of -500 lowers the total from 13,500 to 13,000. Nothing has been paid, so the
  // same sum remains, and the invoice stays issued.
  expect(invoice()).toMatchObject({ status: "issued", total_minor: 13_000, remaining_minor: 13_000 });
});
