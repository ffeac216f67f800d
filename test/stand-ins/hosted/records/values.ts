/*
 * Checks the values of a form against the model's fields and turns them into what is stored.
 * acceptValues treats each given field by its type but doesn't notice absent ones; insistRequired
 * does that, and expects values that were already accepted, since only there has an empty text
 * become null.
 */
import type { ZolField } from "@shared/records/zol-model";
import { entityOf, modelOf } from "../model/model";
import { insist } from "../refusal";
import type { Workspace } from "../service";
import { findRow, type Value, type Values } from "./records";

const NUMBER_TYPES = ["money", "number", "integer"];

/**
 * The pattern fixes the shape, and parsing then refuses impossible months such as 13.
 */
export const isDay = (text: unknown): text is string =>
  typeof text === "string" && /^\d{4}-\d{2}-\d{2}$/.test(text) && !Number.isNaN(Date.parse(text));

/** Forms send numbers as they were typed, and nothing as an empty text. */
function accept(workspace: Workspace, { type, options, entity }: ZolField, value: Value): Value {
  if (value === null || value === "") return null;
  if (NUMBER_TYPES.includes(type)) {
    // A typed "12.50" is stored as the number 12.5; for an integer field it is refused.
    const number = Number(value);
    insist(Number.isFinite(number) && (type !== "integer" || Number.isInteger(number)), "invalid_number");
    return number;
  }
  if (type === "boolean") insist(typeof value === "boolean", "invalid_flag");
  else insist(typeof value === "string", "invalid_text");
  if (type === "date") insist(isDay(value), "invalid_date");
  if (type === "status")
    insist(
      options?.some(({ key }) => key === value),
      "invalid_option",
    );
  // The record must exist already, so whatever a new record points to has to be created before it.
  if (type === "ref") insist(entity && findRow(workspace, entity, value), "unknown_reference");
  return value;
}

/** The values as they are stored; refuses fields that the entity lacks or that may not be written. */
export function acceptValues(
  workspace: Workspace,
  entityKey: string,
  values: Values,
  writable: readonly string[],
): Values {
  const { fields } = entityOf(modelOf(workspace), entityKey);
  return Object.fromEntries(
    Object.entries(values).map(([key, value]) => {
      // Being writable isn't enough: the field must also be declared by the entity itself, which
      // makes the lookup in the next line certain to find it.
      insist(writable.includes(key) && Object.hasOwn(fields, key), "unknown_field");
      return [key, accept(workspace, fields[key]!, value)];
    }),
  );
}

export function insistRequired(workspace: Workspace, entityKey: string, values: Values): void {
  const { fields } = entityOf(modelOf(workspace), entityKey);
  // Absent and null both count as missing, whereas 0 and false are proper values.
  const missing = Object.keys(fields).some((key) => fields[key]?.required && (values[key] ?? null) === null);
  insist(!missing, "missing_value");
}
