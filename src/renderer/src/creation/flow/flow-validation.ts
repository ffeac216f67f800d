/*
 * Checks a creation request against its flow and the model, and can strip from it what they no
 * longer offer. `creationFlowIssues` runs the field values, the related rows and the operation
 * rows through their own checks and joins the results into one flat list, where each issue carries
 * the step id it belongs to. `removeUnavailableFlowEntries` builds a new request from the same
 * idea of an offered field, so entries reported as unavailable are dropped while wrong values stay
 * for the user to mend. Both walk the steps of the flow and read the input by step id; neither
 * changes the input.
 */
import { own } from "@renderer/records/display-value";
import { feeCurrency } from "@renderer/travel/money/commercial/fee-money";
import { isEmailAddress, isOutsideTrip, operationIssues } from "@shared/records/operation-issues";
import {
  isOfOtherClient,
  type OperationRow,
  type RouteLegRow,
  rowsFor,
  type TripHandler,
} from "@shared/records/trip-creation";
import type {
  CreateFlowInput,
  CreationFlow,
  CreationStep,
  RelatedRow,
} from "@shared/records/zol-create-flow";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import { amountStep, isUnclearAmount } from "@shared/travel/travel-values";
import { EARLIEST_DAY } from "@shared/util/calendar-day";

type Values = CreateFlowInput["values"];
type RelatedStep = Extract<CreationStep, { kind: "related" }>;

export interface CreationFlowIssue {
  /** The id of the step where it can be mended. */
  step: string;
  /** What the message names: a label, or the key of what the flow no longer knows. */
  field: string;
  reason: "unavailable" | "required" | "invalid";
}

/**
 * Matches anywhere in the key and in any case, so `contactEmail` and `email_2` both count.
 * `isValid` then asks for an email address whatever type the field has.
 */
export const isEmailField = (key: string) => key.toLowerCase().includes("email");

/**
 * A related step has no handler, and a field step may have none either, so undefined means that
 * the step takes no operation rows.
 */
export const handlerOf = (step: CreationStep): TripHandler | undefined =>
  step.kind === "related" ? undefined : step.handler;

/**
 * Undefined means that the step sets no limit of its own; `creationFlowIssues` then compares the
 * legs with Infinity.
 */
export const maxLegsOf = (step: CreationStep) => (step.kind === "fields" ? step.maxLegs : undefined);

export const routeStepOf = (flow: CreationFlow) =>
  flow.steps.find((step) => handlerOf(step) === "trip-route");

export function routeLegsOf(flow: CreationFlow, { operations }: CreateFlowInput): RouteLegRow[] {
  const route = routeStepOf(flow);
  return rowsFor("trip-route", route && operations?.[route.id]);
}

/** Where the people are chosen, and a key for each who was added for another client or other days, naming the present ones. */
export function peopleToCheck(flow: CreationFlow, { values, operations }: CreateFlowInput) {
  // Without a people step this is -1 and is returned as such, so callers must test for it.
  // `flow.steps[-1]` is then undefined, and the optional chaining below keeps the lookup from
  // throwing.
  const peopleStep = flow.steps.findIndex((step) => handlerOf(step) === "trip-people");
  const clientId = String(values.client_id ?? "");
  const people = rowsFor("trip-people", operations?.[flow.steps[peopleStep]?.id ?? ""]);
  const others = people.filter((person) => isOfOtherClient(person, clientId));
  const outside = people.filter((person) => isOutsideTrip(person, values));
  // The client or the dates are part of the key, so a changed client or day gives new keys for the
  // same person. Person p1 outside a trip from 2030-03-01 to 2030-03-10 gives "2030-03-01
  // 2030-03-10 p1", and moving the end by a day gives a different text. Someone who is both of
  // another client and outside the days gets two keys.
  const keys = [
    ...others.map(({ key }) => `${clientId} ${key}`),
    ...outside.map(({ key }) => `${values.start_date} ${values.end_date} ${key}`),
  ];
  return { peopleStep, keys };
}

const entityOf = (model: ZolModel, entityKey: string) => model.entities.find(({ key }) => key === entityKey);

/** Of these fields, those that a new record of the entity may have. */
function offeredFields(model: ZolModel, entityKey: string, fields: string[]): Set<string> {
  // An unknown entity, or one without `creation`, leaves undefined here. The set is then empty,
  // and every value given for that entity counts as unavailable.
  const creation = entityOf(model, entityKey)?.creation;
  return new Set(creation?.fields.filter((key) => fields.includes(key)));
}

const pick = (values: Values, keys: Set<string>): Values =>
  Object.fromEntries(Object.entries(values).filter(([key]) => keys.has(key)));

/**
 * Expects a value that is not blank: `fieldIssues` settles blank ones first. The email test comes
 * on top of the test for the type, so such a field must pass both.
 */
function isValid(key: string, { type, options }: ZolField, value: unknown, currency: string): boolean {
  const text = String(value);
  if (isEmailField(key) && !isEmailAddress(text)) return false;
  switch (type) {
    case "status":
      // A status field without options accepts no value at all.
      return options?.some((option) => option.key === value) ?? false;
    case "boolean":
      return typeof value === "boolean";
    case "integer":
      return Number.isInteger(Number(value));
    case "number":
      return Number.isFinite(Number(value));
    case "money":
      // The smallest step of an amount comes from the currency, which is the only reason the
      // currency is passed down to here.
      return Number.isFinite(Number(value)) && !isUnclearAmount(text, amountStep(currency));
    case "date":
      // The pattern fixes year, month and day with leading zeros, so comparing texts gives the
      // order of days: "2029-09-30" sorts before "2029-10-01".
      return /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(text) && text >= EARLIEST_DAY;
    default:
      return true;
  }
}

/** Judges the values of one record: `fields` are those that the step shows. */
function fieldIssues(
  model: ZolModel,
  step: string,
  entityKey: string,
  fields: string[],
  values: Values,
  currency = feeCurrency(values, model.currency),
): CreationFlowIssue[] {
  const entity = entityOf(model, entityKey);
  const offered = offeredFields(model, entityKey, fields);
  // Goes through the values given, not the fields shown, and reports the raw key. A key is
  // reported even when its value is blank, since its presence alone makes the request carry it.
  const unavailable = Object.keys(values)
    .filter((key) => !offered.has(key))
    .map((key) => ({ step, field: key, reason: "unavailable" as const }));

  const faulty = fields.flatMap((key): CreationFlowIssue[] => {
    const field = entity && own(entity.fields, key);
    if (!field) return [];
    // A missing or null value falls back to the default of the model, but an empty string does
    // not. A required field that the user has cleared is therefore reported as required although
    // the model has a default for it.
    const value = own(values, key) ?? own(entity.creation?.defaults ?? {}, key) ?? "";
    // Only strings can be blank, so `false` and 0 count as given.
    const isEmpty = typeof value === "string" && value.trim() === "";
    if (isEmpty) return field.required ? [{ step, field: field.label, reason: "required" }] : [];
    return isValid(key, field, value, currency) ? [] : [{ step, field: field.label, reason: "invalid" }];
  });
  return [...unavailable, ...faulty];
}

function relatedIssues(model: ZolModel, step: RelatedStep, rows: RelatedRow[]): CreationFlowIssue[] {
  const { id, label, entity, fields, relationship } = step;
  // Remembers the records linked so far in this step. With the same id in two rows, the first
  // passes and the second is reported.
  const linked = new Set<string>();
  return rows.flatMap(({ existingId, values, relationshipValues }) => {
    const issues: CreationFlowIssue[] = [];
    // Null stands for a new record, whose values are judged like those of the main one. Any
    // string, even an empty one, stands for a link to an existing record.
    if (existingId === null) issues.push(...fieldIssues(model, id, entity, fields, values));
    else {
      if (!step.allowExisting) issues.push({ step: id, field: label, reason: "unavailable" });
      // An empty id is a link for which no record has been picked yet. A link must carry no values
      // for the record itself; what belongs to the link goes into `relationshipValues`, which is
      // judged in both cases below.
      if (!existingId || linked.has(existingId) || Object.keys(values).length > 0)
        issues.push({ step: id, field: label, reason: "invalid" });
      linked.add(existingId);
    }
    return [
      ...issues,
      ...fieldIssues(model, id, relationship.entity, relationship.fields, relationshipValues),
    ];
  });
}

/** Whether the step still reads these rows. */
function takesRows(step: CreationStep | undefined, rows: OperationRow[]): boolean {
  const handler = step && handlerOf(step);
  // `rowsFor` keeps the rows that fit the handler, so equal lengths mean that none was dropped.
  // Without a step or handler the answer is false even for an empty list, so a leftover entry in
  // `operations` is reported even when it has no rows.
  return handler !== undefined && rowsFor(handler, rows).length === rows.length;
}

/** All that keeps the request from being sent, in the order of its steps. */
export function creationFlowIssues(
  model: ZolModel,
  flow: CreationFlow,
  input: CreateFlowInput,
): CreationFlowIssue[] {
  const { values, related, operations = {} } = input;
  const firstStep = flow.steps[0]?.id ?? "";
  const stepOf = (id: string) => flow.steps.find((step) => step.id === id);
  const fieldSteps = flow.steps.filter(({ kind }) => kind !== "related");
  const shown = new Set(fieldSteps.flatMap(({ fields }) => fields));
  const route = routeStepOf(flow);
  const legs = routeLegsOf(flow, input);
  // Worked out from all values and passed to each step. `pick` leaves a step only its own fields,
  // so the default in `fieldIssues` would miss a currency that is entered on another step.
  const currency = feeCurrency(values, model.currency);
  // What the flow does not know has no step of its own, so it is reported on the first one.
  const unavailable = (field: string) => ({ step: firstStep, field, reason: "unavailable" as const });
  const invalid = ({ id, label }: CreationStep) => ({ step: id, field: label, reason: "invalid" as const });

  return [
    ...fieldSteps.flatMap(({ id, fields }) =>
      fieldIssues(model, id, flow.entity, fields, pick(values, new Set(fields)), currency),
    ),
    ...Object.keys(values)
      .filter((key) => !shown.has(key))
      .map(unavailable),
    ...Object.entries(related).flatMap(([id, rows]) => {
      const step = stepOf(id);
      if (step?.kind === "related") return relatedIssues(model, step, rows);
      // Rows under an id that is no related step are reported once by that id, and an empty list
      // is ignored.
      return rows.length > 0 ? [unavailable(id)] : [];
    }),
    ...(route && legs.length > (maxLegsOf(route) ?? Infinity) ? [invalid(route)] : []),
    ...flow.steps
      .filter((step) => {
        const handler = handlerOf(step);
        // However many issues a handler finds, the step gets one entry under its label.
        return handler && operationIssues(handler, operations[step.id], input, legs).length > 0;
      })
      .map(invalid),
    ...Object.entries(operations)
      .filter(([id, rows]) => !takesRows(stepOf(id), rows))
      .map(([id]) => unavailable(id)),
  ];
}

/** The request without what the flow or the model no longer offers; what is merely wrong stays. */
export function removeUnavailableFlowEntries(
  model: ZolModel,
  flow: CreationFlow,
  input: CreateFlowInput,
): CreateFlowInput {
  const shown = flow.steps.flatMap((step) => (step.kind === "related" ? [] : step.fields));
  const operations: CreateFlowInput["operations"] = {};
  const related: CreateFlowInput["related"] = {};
  // Going through the steps of the flow, not the entries of the input, is what drops rows stored
  // under ids that the flow no longer has.
  for (const step of flow.steps) {
    const handler = handlerOf(step);
    const operationRows = input.operations?.[step.id];
    if (handler && operationRows) operations[step.id] = rowsFor(handler, operationRows);

    const rows = input.related[step.id];
    // Must come after the operation rows are copied, because it skips the rest for each step that
    // is not a related one.
    if (step.kind !== "related" || !rows) continue;
    const { relationship } = step;
    const offered = offeredFields(model, step.entity, step.fields);
    const linking = offeredFields(model, relationship.entity, relationship.fields);
    related[step.id] = rows
      .filter(({ existingId }) => existingId === null || step.allowExisting)
      .map((row) => ({
        ...row,
        values: pick(row.values, offered),
        relationshipValues: pick(row.relationshipValues, linking),
      }));
  }
  return {
    ...input,
    values: pick(input.values, offeredFields(model, flow.entity, shown)),
    related,
    operations,
  };
}
