import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import type { Host, Practice } from "./practice";

type Records = Awaited<ReturnType<Practice["service"]["state"]>>["records"];

/** One kind of journaled write. Its request id also names what it makes, so that a test can count that. */
interface Write {
  path: string;
  /** Whether the record gets a page. */
  hasPage: boolean;
  input(practice: Practice, host: Host, requestId: string): Promise<object>;
  send(host: Host, input: object): Promise<object>;
  pending(host: Host): Promise<{ input: { requestId: string } }[]>;
  /** How many times the service carried it out. */
  count(records: Records, requestId: string): number;
}

const named = (records: Records, entity: string, field: string, name: string) =>
  records.filter((record) => record.entity === entity && record.values[field] === name);

export async function newClient(host: Host, requestId: string) {
  const { modelDigest } = await host.client.model("w");
  return { requestId, entity: "client", modelDigest, values: { name: requestId } };
}

/** A trip with one stop. */
export async function newTrip(host: Host, requestId: string): Promise<CreateFlowInput> {
  const { modelDigest, blueprint } = await host.client.model("w");
  const { key, version, digest, revision } = blueprint!;
  const period = { start: "2030-05-01", end: "2030-05-08" };
  return {
    requestId,
    entity: "trip",
    modelDigest,
    values: {
      name: requestId,
      client_id: "client-okafor",
      start_date: period.start,
      end_date: period.end,
    },
    flowId: "trip",
    blueprint: { key, version, digest, revision },
    related: {},
    operations: { route: [{ key: "leg", destinationId: "place-naples", ...period, notes: "" }] },
  };
}

export const WRITES: Record<"edit" | "operation" | "creation" | "flow", Write> = {
  edit: {
    path: "/edit",
    hasPage: false,
    async input({ service }, { client }, requestId) {
      await service.record("client", requestId, { name: requestId });
      const { record, modelDigest } = await client.record("w", service.reference("client", requestId));
      const { reference, revision } = record;
      return {
        requestId,
        modelDigest,
        reference,
        revision,
        action: "update",
        values: { city: "Oslo" },
      };
    },
    send: ({ operations }, input) => operations.edit("w", input),
    pending: ({ operations }) => operations.pending("w"),
    // Each change counts.
    count: (records, id) => (named(records, "client", "name", id)[0]?.counter ?? 1) - 1,
  },
  operation: {
    path: "/workspace-command",
    hasPage: false,
    async input(_practice, { client }, requestId) {
      const target = { kind: "travel-operations", reference: null };
      const { revision, modelDigest } = await client.operationRead("w", target);
      const values = {
        title: requestId,
        trip_id: "trip-japan",
        date: "2030-05-01",
        activity: "planning",
        classification: "hourly_billable",
        currency: "EUR",
        duration_seconds: 3_600,
        rate_minor: null,
        internal_rate_minor: null,
        notes: "",
      };
      return { ...target, requestId, modelDigest, revision, action: "save-time", values };
    },
    send: ({ operations }, input) => operations.operation("w", input),
    pending: ({ operations }) => operations.pending("w"),
    count: (records, id) => named(records, "time_entry", "title", id).length,
  },
  creation: {
    path: "/create",
    hasPage: true,
    input: (_practice, host, requestId) => newClient(host, requestId),
    send: ({ creations }, input) => creations.create("w", input),
    pending: ({ creations }) => creations.pending("w"),
    count: (records, id) => named(records, "client", "name", id).length,
  },
  flow: {
    path: "/create-flow",
    hasPage: true,
    input: (_practice, host, requestId) => newTrip(host, requestId),
    async send({ flows }, input) {
      const { scope } = await flows.state("w");
      return flows.create("w", { scope, input });
    },
    pending: async ({ flows }) => (await flows.state("w")).pending,
    count: (records, id) => named(records, "trip", "name", id).length,
  },
};
