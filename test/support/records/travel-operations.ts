/*
 * Builds the operations of one trip as test data: its money, and a pack of items, contacts and
 * documents. The amounts agree across charge, invoice and summary, and nothing computes them, so a
 * test that changes one has to change the others by hand.
 */
import type { TravelOperations } from "@shared/records/travel-operations";
import { DIGEST } from "./records";

/** A trip with one open charge, one invoice, and a travel pack to be made. */
export function travelOperations(fields: Partial<TravelOperations> = {}): TravelOperations {
  // Amounts are in minor units, so 12_050 in EUR is 120.50 euros. Nothing is paid, which leaves
  // the whole sum remaining, and the receipt of 500 shows up in the summary as both held and
  // unapplied. Overriding money replaces all its lists, including the exception that names
  // charge-1.
  return {
    format: "travel-operations/1",
    actor: "Ada",
    records: { trip: [{ id: "trip-1", name: "Lisbon", archived: false, hourly_rate: null }] },
    money: {
      obligations: [
        {
          id: "charge-1",
          currency: "EUR",
          amount_minor: 12_050,
          total_minor: 12_050,
          paid_minor: 0,
          remaining_minor: 12_050,
          supplier_paid_minor: 0,
          supplier_remaining_minor: null,
          next_due: null,
        },
      ],
      invoices: [
        {
          id: "invoice-1",
          status: "issued",
          total_minor: 12_050,
          paid_minor: 0,
          remaining_minor: 12_050,
          opening_balance_minor: null,
        },
      ],
      receipts: [{ id: "receipt-1", amount_minor: 500 }],
      summaries: [
        {
          currency: "EUR",
          travel_cost_minor: 12_050,
          agency_fees_minor: 0,
          supplier_due_minor: 0,
          commissions_minor: 0,
          client_funds_held_minor: 500,
          unapplied_minor: 500,
        },
      ],
      reversed_ids: [],
      exceptions: [{ kind: "overdue", id: "charge-1" }],
    },
    pack: {
      trip: { id: "trip-1", name: "Lisbon" },
      digest: DIGEST,
      approved_version: null,
      items: [
        {
          id: "dinner",
          name: "Dinner",
          description: "",
          status: "confirmed",
          date: "2026-03-14",
          time: null,
        },
      ],
      contacts: [{ id: "client-1", name: "Okafor", email: null, phone: null }],
      documents: [{ id: "file-1", name: "Voucher" }],
    },
    ...fields,
  };
}
