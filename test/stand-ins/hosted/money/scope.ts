import type { ZolReference } from "@shared/content/workspace-references";
import { findRow, membersOf, type Row, rowsOf, titleOf, type Value } from "../records/records";
import type { Workspace } from "../service";

type FlatRow = { id: string; [column: string]: Value };
export type Tables = Record<string, Row[]>;

const RECORD_TABLES = ["trip", "client", "trip_item", "fee", "trip_leg"];
const LEDGER_TABLES = [
  "commission",
  "invoice",
  "money_obligation",
  "money_installment",
  "money_transaction",
  "money_allocation",
  "money_invoice_line",
  "money_adjustment",
  "payment_reference",
  "trip_budget",
  "time_entry",
  "time_session",
  "travel_decision",
  "travel_pack",
];

/** A row belongs to a trip by itself, by its client's common account, or by what it is about. */
function belongsTo(workspace: Workspace, { entity, recordId }: ZolReference): (row: Row) => boolean {
  const column = `${entity}_id`;
  const { client_id: clientId, name } = findRow(workspace, entity, recordId)?.values ?? {};
  return function belongs(row): boolean {
    const { values } = row;
    // A person has one timer, wherever it was started.
    if (row.entity === "time_session") return true;
    // What passes between a supplier and any of the clients is entered on the supplier's account too.
    if (entity === "supplier" && ["client", "payment_reference"].includes(row.entity)) return true;
    if (entity === "supplier" && row.entity === "money_transaction") {
      const isParty = [values.payer, values.payee].includes(name);
      return isParty || membersOf(workspace, "money_allocation", "transaction_id", row.id).some(belongs);
    }
    if (row.entity === entity) return row.id === recordId;
    if (values[column] !== undefined && values[column] !== null) return values[column] === recordId;
    if (entity === "trip" && row.entity === "client") return row.id === clientId;
    if (entity === "trip" && !values.trip_id && clientId && values.client_id === clientId) return true;
    const about = [
      findRow(workspace, "money_obligation", values.obligation_id),
      findRow(workspace, "money_transaction", values.transaction_id),
      findRow(workspace, "trip_item", values.booking_id),
    ].find((each) => each !== undefined);
    return about !== undefined && belongs(about);
  };
}

/** The tables that a money, time or decision view reads, for the whole workspace or one record of it. */
export function tablesOf(workspace: Workspace, reference: ZolReference | null): Tables {
  const belongs = reference ? belongsTo(workspace, reference) : () => true;
  return Object.fromEntries(
    [...RECORD_TABLES, ...LEDGER_TABLES].map((table) => [table, rowsOf(workspace, table).filter(belongs)]),
  );
}

/** The row as the views read it: plain values, and what a record says only by reference. */
export function flatten(workspace: Workspace, row: Row): FlatRow {
  const { id, entity, values, counter, archived } = row;
  const flat = { ...values, id, revision: counter };
  if (entity === "trip")
    return { ...flat, title: titleOf(workspace, row), archived, billing_currency: "EUR" };
  if (entity === "trip_leg") return { ...flat, name: titleOf(workspace, row) };
  if (entity === "trip_item") {
    const trip = findRow(workspace, "trip", values.trip_id);
    const supplier = findRow(workspace, "supplier", values.supplier_id);
    return {
      ...flat,
      client_id: trip?.values.client_id ?? null,
      supplier: supplier ? titleOf(workspace, supplier) : null,
    };
  }
  return flat;
}

/** The installments of a charge that are still in force. */
export const scheduleOf = (workspace: Workspace, obligationId: string) =>
  membersOf(workspace, "money_installment", "obligation_id", obligationId).filter(
    ({ values }) => values.status === "active",
  );
