/*
 * Builds the rows of the Peru trip as triples of entity, id and values, ready to be stored one by
 * one. Three small helpers fill in the fields that legs, participants and bookings have in common,
 * and the list adds the places, suppliers, trip and commission around them. Rows point at each
 * other by plain id strings that nothing here checks, and all dates are offsets passed through
 * day().
 */
import type { Values } from "../../records/records";
import { day } from "../days";

const trip_id = "trip-peru";
/**
 * This client, the travelers and supplier-rail are not in the list below; they come from
 * travelRecords, which has to be stored first.
 */
const client_id = "client-rivera";

/**
 * Every booking starts as "planned", even one with a confirmed cost. Cost and currency may be left
 * out and are then null and "EUR".
 */
const item = (
  id: string,
  trip_leg_id: string,
  [name, kind, supplier_id]: [name: string, kind: string, supplier_id: string | null],
  [offset, time]: [offset: number, time: string],
  confirmed_cost: number | null = null,
  currency = "EUR",
): [string, string, Values] => [
  "trip_item",
  id,
  {
    trip_id,
    trip_leg_id,
    name,
    kind,
    status: "planned",
    service_date: day(offset),
    time,
    supplier_id,
    confirmed_cost,
    currency,
  },
];

/**
 * Both offsets count in days: 20 and 27 for Cusco, 27 and 32 for Lima, so the legs share day 27
 * and together span the trip.
 */
const leg = (id: string, destination_id: string, from: number, to: number): [string, string, Values] => [
  "trip_leg",
  id,
  { trip_id, destination_id, start_date: day(from), end_date: day(to), notes: null },
];

const participant = (id: string, traveler_id: string, role: string): [string, string, Values] => [
  "participant",
  id,
  {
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
  },
];

/**
 * A function, so that the dates are worked out when the rows are asked for. Amounts are in whole
 * units of their currency with decimals, such as 1450.5 EUR or 61.25 KWD; the commission of 145.05
 * is a tenth of the lodge's cost.
 */
export const peruRecords = (): [entity: string, id: string, values: Values][] => [
  ["place", "place-peru", { name: "Peru", kind: "country", country: "Peru" }],
  ["place", "place-cusco", { name: "Cusco", kind: "city", country: "Peru", parent_id: "place-peru" }],
  ["place", "place-lima", { name: "Lima", kind: "city", country: "Peru", parent_id: "place-peru" }],
  ["supplier", "supplier-lodge", { name: "Valley Lodge", email: "stay@lodge.example" }],
  ["supplier", "supplier-andes", { name: "Andes Days", email: "desk@andes.example" }],
  [
    "trip",
    trip_id,
    {
      name: "Peru by rail",
      client_id,
      destination_id: "place-cusco",
      status: "booked",
      start_date: day(20),
      end_date: day(32),
      hourly_rate: 95,
    },
  ],
  leg("leg-cusco", "place-cusco", 20, 27),
  leg("leg-lima", "place-lima", 27, 32),
  participant("participant-peru-ana", "traveler-ana", "lead"),
  participant("participant-peru-mia", "traveler-mia", "companion"),
  item("item-lodge", "leg-cusco", ["Valley Lodge", "lodging", "supplier-lodge"], [20, "15:00"], 1450.5),
  item("item-boat", "leg-lima", ["Boat to the islands", "experience", "supplier-andes"], [30, "09:00"], 180),
  item("item-rail", "leg-cusco", ["Train through the valley", "transport", "supplier-rail"], [23, "06:40"]),
  item(
    "item-walk",
    "leg-cusco",
    ["Walk among the ruins", "experience", "supplier-andes"],
    [24, "07:00"],
    320,
  ),
  item(
    "item-flight",
    "leg-lima",
    ["Flight to Lima", "transport", "supplier-andes"],
    [27, "11:20"],
    85_000,
    "JPY",
  ),
  item("item-harbour", "leg-lima", ["Dinner above the harbour", "dining", null], [28, "20:00"], 61.25, "KWD"),
  item("item-hotel", "leg-lima", ["Hotel on the cliffs", "lodging", "supplier-lodge"], [27, "15:00"], 990),
  item("item-museum", "leg-lima", ["Gold museum", "experience", null], [29, "10:00"]),
  [
    "commission",
    "commission-lodge",
    {
      name: "Commission of Valley Lodge",
      trip_id,
      client_id,
      supplier: "Valley Lodge",
      expected: 145.05,
      currency: "EUR",
    },
  ],
];
