import { connect, date, entity, money, ref, text, yesNo } from "./entities";
import { TRAVEL_ENTITIES } from "./travel-entities";

const ledger = connect(
  [
    entity("commission", {
      name: text,
      trip_id: ref("trip"),
      supplier: text,
      expected: money,
      currency: text,
    }),
    entity(
      "invoice",
      { number: text, client_id: ref("client"), status: text, due_date: date, ledger_managed: yesNo },
      { titleField: "number" },
    ),
  ],
  [],
);

/** The records of a travel agency, with those of its accounts that have a page of their own. */
export const AGENCY_ENTITIES = {
  entities: [...TRAVEL_ENTITIES.entities, ...ledger.entities],
  queries: [...TRAVEL_ENTITIES.queries, ...ledger.queries],
};
