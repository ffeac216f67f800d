/*
 * Checks how a creation request is judged against a flow and a model, and how entries that neither
 * offers any more are taken out. One model and one flow serve all tests; each test varies a valid
 * request and reads the issues back as short strings of step, name and reason. Removal is tested
 * by judging the repaired request again, which must then raise nothing. The order of the strings
 * matters, because whole arrays are compared.
 */
import { creationFlowIssues, removeUnavailableFlowEntries } from "@renderer/creation/flow/flow-validation";
import type { CreateFlowInput, CreationFlow, RelatedRow } from "@shared/records/zol-create-flow";
import type { ZolField } from "@shared/records/zol-model";
import { createFlowInput } from "@test/support/records/create-flow-input";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { expect, test } from "vitest";

const field = (type: string, fields: Partial<ZolField> = {}): ZolField => ({
  type,
  label: `The ${type}`,
  ...fields,
});

const FIELDS = {
  name: field("text", { label: "Name", required: true }),
  vip: field("boolean", { required: true }),
  kind: field("status", { options: [{ key: "family", label: "Family" }] }),
  size: field("integer"),
  budget: field("money"),
  since: field("date"),
  homeEmail: field("text", { label: "Email" }),
  former: field("text"),
};

/**
 * The field "former" exists on the client but is left out of its creation fields, so a value for
 * it must be refused. The default for "vip" lets a request without that required field pass.
 */
const MODEL = recordModel([
  entityOf("client", {
    fields: FIELDS,
    creation: { fields: Object.keys(FIELDS).filter((key) => key !== "former"), defaults: { vip: false } },
  }),
  entityOf("traveler", {
    fields: { name: FIELDS.name },
    creation: { fields: ["name"], defaults: {} },
  }),
  entityOf("link", { fields: { role: field("text") }, creation: { fields: ["role"], defaults: {} } }),
]);

/**
 * The second step takes its fields from the third key on, so it still lists "former". That is why
 * the issue about it is reported under "more" and not under the first step.
 */
const FLOW: CreationFlow = {
  entity: "client",
  label: "New client",
  page: "policy",
  steps: [
    { id: "basics", label: "Basics", kind: "fields", optional: false, fields: ["name", "vip"] },
    { id: "more", label: "More", kind: "fields", optional: true, fields: Object.keys(FIELDS).slice(2) },
    {
      id: "people",
      label: "People",
      kind: "related",
      optional: true,
      fields: ["name"],
      entity: "traveler",
      allowExisting: true,
      relationship: { entity: "link", sourceField: "from", targetField: "to", fields: ["role"] },
    },
    {
      id: "route",
      label: "Route",
      kind: "fields",
      optional: true,
      fields: [],
      handler: "trip-route",
      maxLegs: 2,
    },
  ],
};

const leg = (key: string) => ({ key, destinationId: "lisbon", start: "", end: "", notes: "" });
const row = (key: string, fields: Partial<RelatedRow> = {}): RelatedRow => ({
  key,
  existingId: null,
  values: { name: "Ana" },
  relationshipValues: {},
  ...fields,
});
/**
 * A linked row carries no values of its own, and the required name isn't asked of it.
 */
const linked = (key: string, existingId: string) => row(key, { existingId, values: {} });

const request = (fields: Partial<CreateFlowInput>): CreateFlowInput =>
  createFlowInput({ values: { name: "Rivera" }, related: {}, operations: { route: [leg("a")] }, ...fields });

const found = (input: CreateFlowInput, flow = FLOW, model = MODEL) =>
  creationFlowIssues(model, flow, input).map(({ step, field: name, reason }) => `${step}: ${name} ${reason}`);

const valued = (values: CreateFlowInput["values"]) =>
  found(request({ values: { name: "Rivera", ...values } }));

test("a field is judged by its type, and a default stands in for nothing given", () => {
  expect(valued({})).toEqual([]);
  expect(
    valued({ kind: "family", size: "2.0", budget: "1e3", since: "2027-05-01", homeEmail: "a@b.pt" }),
  ).toEqual([]);
  // Blanks alone don't count as a name. An empty string given for "vip" isn't replaced by its
  // default: the default only helps when the key is absent.
  expect(valued({ name: "  ", vip: "" })).toEqual(["basics: Name required", "basics: The boolean required"]);
  expect(
    valued({ kind: "team", size: "2.5", budget: "2,50", since: "2027-13-01", homeEmail: "a@b" }),
  ).toEqual(
    ["The status", "The integer", "The money", "The date", "Email"].map((name) => `more: ${name} invalid`),
  );
  // Three decimals are too many for the model's own currency, but the Kuwaiti dinar has three, so
  // the same text passes once the currency is changed.
  const thousands = request({ values: { name: "Rivera", budget: "1.250" } });
  expect(found(thousands)).toEqual(["more: The money invalid"]);
  expect(found(thousands, FLOW, { ...MODEL, currency: "KWD" })).toEqual([]);
});

test("what the flow or the model no longer offers is named, and can be removed", () => {
  const input = request({
    values: { name: "Rivera", former: "x", gone: "y" },
    related: {
      people: [row("a", { values: { name: "Ana", age: 4 } }), linked("b", "luis")],
      pets: [row("c")],
    },
    operations: {
      route: [leg("a"), { key: "idea", name: "Fado", kind: "dining", leg: "", date: "", time: "" }],
      visas: [],
    },
  });
  // The flow is shared by all tests, so it is cloned before its third step stops allowing existing
  // travelers.
  const flow = structuredClone(FLOW);
  Object.assign(flow.steps[2]!, { allowExisting: false });
  // "gone", "pets" and "visas" belong to no step and are reported under the first one, as is the
  // idea among the route's legs. The linked row is named by its step's label, since the whole row
  // is unavailable and not one field of it.
  expect(found(input, flow)).toEqual([
    "more: former unavailable",
    "basics: gone unavailable",
    "people: age unavailable",
    "people: People unavailable",
    "basics: pets unavailable",
    "basics: route unavailable",
    "basics: visas unavailable",
  ]);
  const repaired = removeUnavailableFlowEntries(MODEL, flow, input);
  expect(found(repaired, flow)).toEqual([]);
  // Row "a" loses only its age, while the linked row, the unknown groups and the idea go
  // completely.
  expect(repaired).toEqual({
    ...input,
    values: { name: "Rivera" },
    related: { people: [row("a")] },
    operations: { route: [leg("a")] },
  });
});

test("rows are judged in their own step", () => {
  // Two rows link the same traveler and one links an empty id, which gives two issues for the
  // group; the last row lacks its name. An unknown group without rows raises nothing.
  const people = [linked("a", "ana"), linked("b", "ana"), linked("c", ""), row("d", { values: {} })];
  expect(found(request({ related: { people, pets: [] } }))).toEqual([
    "people: People invalid",
    "people: People invalid",
    "people: Name required",
  ]);
  // Three legs exceed the limit of 2 and give one issue for the step, not one for each leg. No
  // legs at all is also invalid, although the step is optional.
  expect(found(request({ operations: { route: ["a", "b", "c"].map(leg) } }))).toEqual([
    "route: Route invalid",
  ]);
  expect(found(request({ operations: { route: [] } }))).toEqual(["route: Route invalid"]);
});
