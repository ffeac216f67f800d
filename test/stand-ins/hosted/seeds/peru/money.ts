/*
 * Plays through the accounts of the sample trip: what is owed, how it is split, what is invoiced,
 * paid, allocated, corrected and reversed. Nearly all of it goes through runTravelAction, so the
 * rows come about as they would from real actions. Each helper returns the id of the row it made
 * and later steps refer to it, so the order matters. Amounts are in the currency's smallest unit.
 */
import type { OperationAction } from "@shared/records/zol-operations";
import { runTravelAction } from "../../money/travel-actions";
import { addRow, referenceTo, rowsOf } from "../../records/records";
import type { Workspace } from "../../service";
import { day } from "../days";

const client_id = "client-rivera";
const trip_id = "trip-peru";
const AGENCY = "Example Travel";
const CLIENT = "Rivera family";

/** Records what was agreed, paid and invoiced, in currencies with two, three and no decimals. */
export function seedPeruMoney(workspace: Workspace): void {
  const reference = referenceTo(workspace, "trip", trip_id);
  /** Carries the action out, and returns the id of the row that it made in the table. */
  function act(action: OperationAction, values: Record<string, unknown>, table = "client"): string {
    runTravelAction(workspace, reference, action, values);
    // Takes the last row as the new one, so the table has to be the one the action adds to.
    // Callers that ignore the id leave it at "client".
    return rowsOf(workspace, table).at(-1)!.id;
  }

  // The source is "entity/id", split at the slash. Terms come last and can replace the currency,
  // route and parties.
  const define = (source: string, amount_minor: number, terms: object = {}) => {
    const [source_entity, source_id] = source.split("/");
    const parties = { payer: CLIENT, payee: AGENCY, source: "Signed offer" };
    const values = {
      source_entity,
      source_id,
      amount_minor,
      currency: "EUR",
      route: "agency",
      ...parties,
      ...terms,
    };
    return act("define-obligation", values, "money_obligation");
  };
  // 1,450.50 euros.
  const lodge = define("trip_item/item-lodge", 145_050);
  // The yen has no decimals, so this is 85,000 yen.
  const flight = define("trip_item/item-flight", 85_000, {
    currency: "JPY",
    route: "direct",
    payee: "Andes Days",
  });
  // The dinar has three decimals, so this is 61.250 dinars.
  const dinner = define("trip_item/item-harbour", 61_250, { currency: "KWD" });
  const fee = define("fee/fee-peru", 90_000, { route: "direct" });
  define("commission/commission-lodge", 14_505, { payer: "Valley Lodge", route: "direct" });
  // The shares add up to 10,000 basis points, the whole. A third of the lodge, 3333 of 145,050, is
  // about 48,345, just what the deposit is allocated below.
  const shares: [name: string, basis_points: number, due: number][] = [
    ["Deposit", 3333, -20],
    ["Second part", 3333, 5],
    ["Balance", 3334, 15],
  ];
  const installments = shares.map(([name, basis_points, due]) => ({
    name,
    basis_points,
    due_date: day(due),
  }));
  act("schedule-obligation", { obligation_id: lodge, installments });

  const card = {
    name: "Family card",
    cardholder: "Ana Rivera",
    brand: "Visa",
    last_four: "4242",
    provider: "Payment vault",
    authorization_source: "Signed form",
    provider_reference: "",
    expiry_month: 4,
    expiry_year: 2031,
    client_id,
  };
  const method_id = act("save-payment-reference", card, "payment_reference");
  const contact = { client_id, name: "Luis Rivera", email: "luis@example.com", source: "E-mail from Luis" };
  act("save-billing-contact", contact);

  let receipt = 0;
  // The counter gives each payment its own reference and a day later than the one before: R-1 is
  // 19 days ago, R-2 18. Terms can override any of it, as the retainer does to belong to no trip.
  const pay = (name: string, kind: string, amount_minor: number, terms: object = {}) => {
    receipt += 1;
    const values = {
      name,
      client_id,
      trip_id,
      kind,
      amount_minor,
      currency: "EUR",
      date: day(-20 + receipt),
      payer: CLIENT,
      payee: AGENCY,
      status: "confirmed",
      method: "Bank transfer",
      method_id: null,
      source: "Bank statement",
      external_reference: `R-${receipt}`,
      ...terms,
    };
    return act("record-payment", values, "money_transaction");
  };
  const allocate = (
    transaction_id: string,
    obligation_id: string,
    amount_minor: number,
    invoice_id: string | null = null,
  ) =>
    act("allocate-payment", { transaction_id, obligation_id, amount_minor, invoice_id }, "money_allocation");

  // due counts days from today, so a negative one is already overdue. The invoice stays unissued
  // until issue is called with its id.
  const invoice = (
    number: string,
    due: number,
    obligation_id: string,
    amount_minor: number,
    currency = "EUR",
  ) => {
    const lines = [{ obligation_id, amount_minor }];
    return act("prepare-invoice", { number, client_id, due_date: day(due), currency, lines }, "invoice");
  };
  const issue = (invoice_id: string) =>
    act("issue-invoice", { invoice_id, date: day(-15), source: "Sent from the accounts" });

  // Of the 60,000 received, 48,345 goes to the lodge and 11,655 stays unallocated; the invoice
  // still has 96,705 open.
  const deposit = pay("Deposit for the lodge", "client_receipt", 60_000, {
    method: "Visa ···· 4242",
    method_id,
  });
  const partly = invoice("2026-101", 5, lodge, 145_050);
  issue(partly);
  allocate(deposit, lodge, 48_345, partly);

  // Half of the fee of 90,000, three days overdue with 25,000 open; the other half is on 2026-105.
  const overdue = invoice("2026-102", -3, fee, 45_000);
  issue(overdue);
  allocate(pay("First part of the fee", "fee_receipt", 20_000), fee, 20_000, overdue);

  const paid = invoice("2026-103", 10, flight, 85_000, "JPY");
  issue(paid);
  const direct = { currency: "JPY", payee: "Andes Days" };
  allocate(pay("Flight, paid to the airline", "direct_payment", 85_000, direct), flight, 85_000, paid);
  invoice("2026-104", 20, dinner, 61_250, "KWD");
  issue(invoice("2026-105", 25, fee, 45_000));

  // The fare has dropped since, so somebody has to look at what was paid too much.
  const correction = { reason: "Lower fare", source: "Fare rules", date: day(-2), currency: "JPY" };
  // Lowers what is owed for the flight to 80,000 yen, with 85,000 already allocated to it: 5,000
  // too much.
  act("record-adjustment", { ...correction, amount_minor: -5000, obligation_id: flight });

  pay("Dinner deposit", "client_receipt", 20_125, { currency: "KWD", status: "pending" });
  pay("Retainer", "retainer", 100_000, { trip_id: null });
  const supplier = { payer: AGENCY, payee: "Valley Lodge" };
  // Money going out to the supplier, allocated to the same obligation but to no invoice.
  allocate(pay("First night to the lodge", "supplier_disbursement", 30_000, supplier), lodge, 30_000);
  // Points back to the deposit, and takes less than its unallocated 11,655.
  pay("Refund of the rest", "refund", 5000, { payer: AGENCY, payee: CLIENT, original_id: deposit });
  const bounced = pay("Transfer that bounced", "client_receipt", 12_000);
  const reversal = { transaction_id: bounced, reason: "Refused by the bank", external_reference: "R-0" };
  // Dated after the payment it reverses, which as R-8 falls 12 days ago.
  act("reverse-payment", { ...reversal, date: day(-5) });

  // From before the accounts were kept here.
  const old = {
    client_id,
    trip_id,
    status: "sent",
    ledger_managed: false,
    issuance_source: null,
    due_date: null,
  };
  // Added as a row, not through an action, to stand for an invoice the accounts don't manage; this
  // one has nothing left to pay.
  addRow(workspace, "invoice", { ...old, number: "OLD-7", opening_balance_minor: 0 }, "invoice-old");
  const terms = { number: "OLD-8", currency: "EUR", opening_balance_minor: 10_000 };
  addRow(workspace, "invoice", { ...old, ...terms }, "invoice-opening");
  const lines = [{ obligation_id: lodge, amount_minor: 20_000 }];
  // Needs the row above in place, as it is adopted by its fixed id.
  act("adopt-legacy-invoice", { invoice_id: "invoice-opening", currency: "EUR", lines });

  const budget = { leg_id: null, currency: "EUR", assumption: "Three rooms, breakfast included" };
  act("set-budget", { ...budget, name: "Where they sleep", category: "lodging", amount_minor: 240_000 });
  // The empty assumption comes after the spread and replaces the one about rooms.
  act("set-budget", {
    ...budget,
    name: "Our work",
    category: "agency_fee",
    amount_minor: 80_000,
    assumption: "",
  });
}
