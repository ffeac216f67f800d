/*
 * Lists the rows a travel workspace starts with, as data that the caller stores in the given
 * order. Rows refer to each other by id strings, which nothing here checks, so a renamed id has to
 * be changed wherever it is used, also in the seeds that build on these rows. Dates are day
 * offsets worked out on each call. Money comes in two units: the ryokan's confirmed_cost of 1800
 * and the charge's amount_minor of 180_000 are the same sum. Three helpers at the end supply the
 * fields that repeated rows share.
 */
import type { Values } from "../records/records";
import { ACCOUNT } from "../service";
import { day } from "./days";

/** What a travel workspace holds at first: entity, id and values. Tests name the ids. */
export const travelRecords = (): [entity: string, id: string, values: Values][] => [
  [
    "client",
    "client-rivera",
    {
      name: "Rivera family",
      lead_surname: "Rivera",
      kind: "household",
      city: "Lisbon",
      email: "rivera@example.com",
      phone: "+351 555 0101",
      contact_method: "email",
      notes: "Travel every summer, always by the sea.",
      travel_pace: "slow",
      interests: "food, gardens",
    },
  ],
  [
    "client",
    "client-okafor",
    {
      name: "Okafor & Partners",
      lead_surname: "Okafor",
      kind: "company",
      city: "Vienna",
      email: "office@okafor.example",
      notes: "Two retreats a year.",
    },
  ],

  [
    "traveler",
    "traveler-ana",
    { name: "Ana Rivera", email: "ana@example.com", dietary_restrictions: "vegetarian" },
  ],
  ["traveler", "traveler-luis", { name: "Luis Rivera", email: "luis@example.com" }],
  ["traveler", "traveler-mia", { name: "Mia Rivera", notes: "Eight years old." }],
  [
    "traveler",
    "traveler-chidi",
    { name: "Chidi Okafor", email: "chidi@okafor.example", phone: "+43 555 0102" },
  ],

  ["client_person", "link-ana", link("client-rivera", "traveler-ana", "parent")],
  ["client_person", "link-luis", link("client-rivera", "traveler-luis", "parent")],
  ["client_person", "link-mia", link("client-rivera", "traveler-mia", "child")],
  ["client_person", "link-chidi", link("client-okafor", "traveler-chidi", "other")],

  ["place", "place-japan", { name: "Japan", kind: "country", country: "Japan" }],
  ["place", "place-kyoto", { name: "Kyoto", kind: "city", country: "Japan", parent_id: "place-japan" }],
  ["place", "place-tokyo", { name: "Tokyo", kind: "city", country: "Japan", parent_id: "place-japan" }],
  ["place", "place-naples", { name: "Naples", kind: "city", country: "Italy" }],

  ["supplier", "supplier-ryokan", { name: "Ryokan Hana", email: "stay@hana.example" }],
  ["supplier", "supplier-rail", { name: "Island Rail", email: "desk@rail.example" }],

  // Booked, and starting soon.
  [
    "trip",
    "trip-japan",
    {
      name: "Japan in spring",
      client_id: "client-rivera",
      destination_id: "place-kyoto",
      status: "booked",
      start_date: day(40),
      end_date: day(52),
      hourly_rate: 90,
    },
  ],
  ["trip_leg", "leg-kyoto", leg("trip-japan", "place-kyoto", 40, 46)],
  ["trip_leg", "leg-tokyo", leg("trip-japan", "place-tokyo", 46, 52)],
  ["trip_day", "day-japan-1", { trip_id: "trip-japan", day_number: 1, date: day(40), notes: "Arrival" }],
  ["trip_day", "day-japan-2", { trip_id: "trip-japan", day_number: 2, date: day(41), notes: null }],
  ["participant", "participant-ana", participant("trip-japan", "traveler-ana", "lead")],
  ["participant", "participant-luis", participant("trip-japan", "traveler-luis", "companion")],
  [
    "trip_item",
    "item-ryokan",
    {
      trip_id: "trip-japan",
      trip_day_id: "day-japan-1",
      trip_leg_id: "leg-kyoto",
      name: "Ryokan Hana",
      kind: "lodging",
      status: "confirmed",
      service_date: day(40),
      time: "15:00",
      supplier_id: "supplier-ryokan",
      confirmed_cost: 1800,
      currency: "EUR",
    },
  ],
  [
    "trip_item",
    "item-train",
    {
      trip_id: "trip-japan",
      trip_leg_id: "leg-tokyo",
      name: "Train to Tokyo",
      kind: "transport",
      status: "planned",
      service_date: day(46),
      time: "10:30",
      supplier_id: "supplier-rail",
      confirmed_cost: null,
      currency: "EUR",
    },
  ],
  [
    "trip_item",
    "item-dinner",
    {
      trip_id: "trip-japan",
      trip_day_id: "day-japan-2",
      trip_leg_id: "leg-kyoto",
      name: "Dinner by the river",
      kind: "dining",
      status: "planned",
      service_date: day(41),
      time: "19:00",
      supplier_id: null,
      confirmed_cost: null,
      currency: "EUR",
    },
  ],
  [
    "fee",
    "fee-japan",
    {
      trip_id: "trip-japan",
      client_id: "client-rivera",
      description: "Planning fee",
      kind: "planning",
      billing_basis: "fixed",
      amount: 600,
      currency: "EUR",
      status: "draft",
      ledger_managed: false,
    },
  ],
  [
    "fee_installment",
    "installment-1",
    { fee_id: "fee-japan", name: "On signing", amount: 300, due_date: day(-10) },
  ],
  [
    "fee_installment",
    "installment-2",
    { fee_id: "fee-japan", name: "Before departure", amount: 300, due_date: day(30) },
  ],

  // Still being planned.
  [
    "trip",
    "trip-naples",
    {
      name: "Retreat in Naples",
      client_id: "client-okafor",
      destination_id: "place-naples",
      status: "planning",
      start_date: day(90),
      end_date: day(95),
      hourly_rate: null,
    },
  ],
  ["trip_leg", "leg-naples", leg("trip-naples", "place-naples", 90, 95)],
  ["participant", "participant-chidi", participant("trip-naples", "traveler-chidi", "lead")],
  [
    "trip_item",
    "item-villa",
    {
      trip_id: "trip-naples",
      trip_leg_id: "leg-naples",
      name: "Villa above the bay",
      kind: "lodging",
      status: "planned",
      service_date: day(90),
      time: null,
      supplier_id: null,
      confirmed_cost: null,
      currency: "EUR",
    },
  ],

  [
    "trip",
    "trip-tokyo",
    {
      name: "A week in Tokyo",
      client_id: "client-rivera",
      destination_id: "place-tokyo",
      status: "completed",
      start_date: day(-400),
      end_date: day(-393),
      hourly_rate: null,
    },
  ],

  [
    "claim",
    "claim-rivera",
    { statement: "Ana Rivera prefers morning flights.", status: "review", review_note: null },
  ],
  [
    "time_entry",
    "time-research",
    {
      title: "Ryokans in Kyoto",
      activity: "research",
      actor: ACCOUNT.id,
      trip_id: "trip-japan",
      client_id: "client-rivera",
      date: day(-3),
      classification: "hourly_billable",
      duration_seconds: 5400,
      rate_minor: 9000,
      internal_rate_minor: 4000,
      currency: "EUR",
      notes: "",
      status: "logged",
      billing_obligation_id: null,
      fee_id: null,
      correction_of: null,
    },
  ],
  // What the client still owes for the first night.
  [
    "money_obligation",
    "charge-ryokan",
    {
      name: "Ryokan Hana",
      trip_id: "trip-japan",
      client_id: "client-rivera",
      category: "lodging",
      booking_id: "item-ryokan",
      fee_id: null,
      commission_id: null,
      amount_minor: 180_000,
      currency: "EUR",
      route: "agency",
      payer: "Rivera family",
      payee: "Ryokan Hana",
      source: "Signed offer",
    },
  ],
];

/**
 * Gives only the values; the entity and the row's id are written in the list, unlike the helpers
 * of the Peru records, which return the whole triple. The person_id takes the id of a traveler
 * row, such as "traveler-ana", and the role is that person's place with the client: "parent",
 * "child" or "other" here. Each link starts active. As a function declaration it can be called
 * from the list above it.
 */
function link(client_id: string, person_id: string, role: string): Values {
  return { client_id, person_id, role, relationship_state: "active", notes: null };
}

/**
 * Start and end are offsets in days, not dates, and their order is not checked. Kyoto runs from 40
 * to 46 and Tokyo from 46 to 52, so the two legs share day 46, the day of the train, and together
 * cover the trip from 40 to 52. Moving a leg therefore means moving its neighbour, the trip and
 * the service dates of its bookings as well, since each of them states its own offset.
 */
function leg(trip_id: string, destination_id: string, start: number, end: number): Values {
  return { trip_id, destination_id, start_date: day(start), end_date: day(end), notes: null };
}

/**
 * Ties a traveler to a trip for all of its legs, with no dates of their own. The name stays null,
 * so who it is can be found only through traveler_id, which must match a traveler row. Each trip
 * that has participants here has one "lead"; Luis joins the trip to Japan as "companion". The Peru
 * records build the same fields in a helper of their own, so a field added here has to be added
 * there too if both kinds of rows are to stay alike.
 */
function participant(trip_id: string, traveler_id: string, role: string): Values {
  return {
    trip_id,
    traveler_id,
    name: null,
    role,
    involvement: "traveling",
    leg_scope: "all",
    start_date: null,
    end_date: null,
    relationship_state: "active",
    notes: null,
  };
}
