/*
 * Builds the input that creates a trip together with its related rows, as test data. The rows
 * point to each other by key: the traveler and the itinerary idea both name the leg leg-1.
 * Overrides replace whole top-level members, so a test that passes its own operations has to
 * restate the legs that its people name.
 */
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import { DIGEST } from "./records";

/** A new trip with a row of every kind, and with a new traveler. */
export function createFlowInput(fields: Partial<CreateFlowInput> = {}): CreateFlowInput {
  // Spread into both the leg and the person, so the traveler's stay covers the leg exactly, from
  // 14 to 20 March. The trip's own end_date stays null.
  const period = { start: "2026-03-14", end: "2026-03-20", notes: "" };
  return {
    requestId: "request-1",
    entity: "trip",
    modelDigest: DIGEST,
    values: { client_id: "client-1", start_date: "2026-03-14", end_date: null },
    flowId: "trip",
    blueprint: { key: "travel", version: "2", digest: DIGEST, revision: "1" },
    related: {
      people: [
        { key: "row-1", existingId: null, values: { name: "Ngozi" }, relationshipValues: { role: "lead" } },
      ],
    },
    operations: {
      route: [{ key: "leg-1", destinationId: "lisbon", ...period }],
      fees: [
        {
          key: "fee-1",
          description: "Planning",
          kind: "planning",
          basis: "fixed",
          amount: "300",
          rate: "",
          useDefault: false,
          estimatedHours: "",
          notes: "",
          installments: [{ key: "i-1", label: "Deposit", amount: "100", due: "" }],
        },
      ],
      people: [
        {
          key: "person-1",
          existingId: null,
          name: "Ngozi",
          email: "",
          phone: "",
          role: "lead",
          involvement: "traveling",
          ...period,
          scope: "selected",
          legs: ["leg-1"],
          addToClient: true,
          clientRole: "parent",
          clientId: "client-1",
        },
      ],
      itinerary: [{ key: "idea-1", name: "Fado", kind: "experience", leg: "leg-1", date: "", time: "" }],
    },
    ...fields,
  };
}
